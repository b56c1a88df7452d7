/** A short page that explains something, with paragraphs and keyboard shortcuts. */
export interface Guide {
  /**
   * Written in the language of the table that holds the guide, like all its texts.
   */
  title: string
  /**
   * One string for each paragraph, in reading order. The texts are plain words without markup.
   */
  paragraphs: readonly string[]
  /**
   * Pairs of the keys and what they do, as in `['Space', 'look closer, and back']`. Both halves
   * are strings, so the compiler does not notice when they are swapped. Guides without shortcuts
   * leave the field out, as the ones on editing and news do.
   */
  keys?: readonly (readonly [keys: string, does: string])[]
}
/** Keyed by address. */
type Guides = Record<'/guides/culling' | '/guides/editing' | '/guides/news', Guide>

/**
 * The type `Guides` demands exactly the three addresses, so a missing or misspelt one does not
 * compile. A new guide therefore needs its address in that type and a text in each of the three
 * tables. The texts quote labels such as “Ship + Edit” and “AI Presets”, and nothing links these
 * to the application: a renamed button has to be changed here by hand.
 */
const en: Guides = {
  '/guides/culling': {
    title: 'Culling in two minutes',
    paragraphs: [
      'Point Orvelle Tessary at the folder of a shoot. The first photograph is there at once; scenes, faces and focus follow while you look.',
      'Go through it with the arrow keys and rate with the digits. Every rating is saved at once, and Ctrl or ⌘ with Z takes it back.',
      'At the end, filter by your stars and hand over what is left with “Ship + Edit”.',
    ],
    keys: [
      ['↓ ↑', 'next and previous photograph'],
      ['→ ←', 'next and previous scene'],
      ['Space', 'look closer, and back'],
      ['1 – 5, 0', 'stars, and none'],
      ['6 – 9, P', 'red, yellow, green, blue and purple'],
      ['T X U', 'tag, reject, neither'],
      ['G S E', 'side by side, by scenes, one by one'],
      ['F', 'nothing but the photograph'],
      ['Shift and 1 – 5', 'only photographs with these stars'],
    ],
  },
  '/guides/editing': {
    title: 'Editing with AI presets',
    paragraphs: [
      'An AI preset gives each photograph its own exposure, colours and contrast. Choose one in the panel beside your photographs and see them with it while you cull.',
      'With “Ship + Edit” your selection reaches your editing program with these settings. They are ordinary develop settings: change there whatever you like.',
      'A preset of your own learns from photographs that you have edited before. Open “AI Presets” and choose “Train your AI Preset”: it finds your catalogs by itself. With “Train it manually” you pick the folders that it is to learn from.',
    ],
  },
  '/guides/news': {
    title: "What's new",
    paragraphs: [
      'Version 1.0 is the first one: culling with keys, scenes, faces and focus, comparing, near-duplicates, filters, memory cards, AI presets and shipping to your editing program.',
    ],
  },
}

/**
 * Has the same nine rows of shortcuts in the same order as the English table, but the compiler
 * checks neither their number nor their order. Named keys are translated, such as `Leertaste` for
 * `Space` and `Umschalt` for `Shift`, while the letters and digits must stay the same. The reader
 * is addressed as “du” throughout.
 */
const de: Guides = {
  '/guides/culling': {
    title: 'Auswählen in zwei Minuten',
    paragraphs: [
      'Zeig Orvelle Tessary den Ordner eines Shootings. Das erste Foto ist sofort da; Szenen, Gesichter und Schärfe folgen, während du schaust.',
      'Geh mit den Pfeiltasten durch und bewerte mit den Ziffern. Jede Bewertung ist sofort gesichert, und Strg oder ⌘ mit Z nimmt sie zurück.',
      'Am Ende filterst du nach deinen Sternen und übergibst mit „Übergeben + Bearbeiten“, was geblieben ist.',
    ],
    keys: [
      ['↓ ↑', 'nächstes und voriges Foto'],
      ['→ ←', 'nächste und vorige Szene'],
      ['Leertaste', 'näher hinsehen und zurück'],
      ['1 – 5, 0', 'Sterne und keine'],
      ['6 – 9, P', 'Rot, Gelb, Grün, Blau und Lila'],
      ['T X U', 'markieren, ablehnen, keins von beiden'],
      ['G S E', 'nebeneinander, nach Szenen, einzeln'],
      ['F', 'nichts als das Foto'],
      ['Umschalt und 1 – 5', 'nur Fotos mit diesen Sternen'],
    ],
  },
  '/guides/editing': {
    title: 'Bearbeiten mit KI-Presets',
    paragraphs: [
      'Ein KI-Preset gibt jedem Foto seine eigene Belichtung, Farben und Kontraste. Wähle eines im Feld neben deinen Fotos und sieh sie damit, während du auswählst.',
      'Beim Übergeben erreicht deine Auswahl dein Bearbeitungsprogramm mit diesen Einstellungen. Es sind gewöhnliche Entwicklungseinstellungen: Ändere dort, was du willst.',
      'Ein eigenes Preset lernt von Fotos, die du schon bearbeitet hast. Öffne „KI-Presets“ und wähle „KI-Preset trainieren“: Deine Kataloge werden von selbst gefunden. Mit „Selbst zusammenstellen“ wählst du die Ordner, von denen es lernen soll.',
    ],
  },
  '/guides/news': {
    title: 'Was ist neu?',
    paragraphs: [
      'Version 1.0 ist die erste: Auswählen mit Tasten, Szenen, Gesichter und Schärfe, Vergleichen, Beinahe-Duplikate, Filter, Speicherkarten, KI-Presets und die Übergabe an dein Bearbeitungsprogramm.',
    ],
  },
}

/**
 * Follows the other tables row by row, so a changed shortcut must be changed in all three. Quoted
 * labels stand in «», and shipping is described in words instead of by the name of a button. The
 * reader is addressed as “tú”.
 */
const es: Guides = {
  '/guides/culling': {
    title: 'Seleccionar en dos minutos',
    paragraphs: [
      'Indica a Orvelle Tessary la carpeta de una sesión. La primera foto está ahí al momento; escenas, caras y enfoque llegan mientras miras.',
      'Recórrela con las flechas y valora con los números. Cada valoración se guarda al momento, y Ctrl o ⌘ con Z la deshace.',
      'Al final, filtra por tus estrellas y envía lo que queda a tu programa de edición.',
    ],
    keys: [
      ['↓ ↑', 'foto siguiente y anterior'],
      ['→ ←', 'escena siguiente y anterior'],
      ['Espacio', 'mirar de cerca, y volver'],
      ['1 – 5, 0', 'estrellas, y ninguna'],
      ['6 – 9, P', 'rojo, amarillo, verde, azul y morado'],
      ['T X U', 'marcar, rechazar, ninguna de las dos'],
      ['G S E', 'lado a lado, por escenas, una a una'],
      ['F', 'nada más que la foto'],
      ['Mayús y 1 – 5', 'solo fotos con estas estrellas'],
    ],
  },
  '/guides/editing': {
    title: 'Editar con presets de IA',
    paragraphs: [
      'Un preset de IA da a cada foto su propia exposición, sus colores y su contraste. Elige uno en el panel junto a tus fotos y míralas con él mientras seleccionas.',
      'Al enviar, tu selección llega a tu programa de edición con estos ajustes. Son ajustes de revelado normales: cambia allí lo que quieras.',
      'Un preset propio aprende de fotos que ya has editado. Abre «Presets de IA» y elige «Entrena tu preset de IA»: tus catálogos se encuentran solos. Con «Entrenarlo manualmente» eliges las carpetas de las que debe aprender.',
    ],
  },
  '/guides/news': {
    title: 'Novedades',
    paragraphs: [
      'La versión 1.0 es la primera: selección con teclas, escenas, caras y enfoque, comparación, casi duplicados, filtros, tarjetas de memoria, presets de IA y envío a tu programa de edición.',
    ],
  },
}

/**
 * The keys are the language codes that `findGuide` accepts. Typed with `string` as the key, so
 * that a language known only at run time can be looked up; the compiler then no longer notices an
 * unknown one.
 */
const tables: Record<string, Guides> = { en, de, es }

/**
 * `language` must be `en`, `de` or `es`: there is no fallback, and another code would make
 * `Object.hasOwn` throw. An unknown path is an ordinary case and gives `undefined`. The path must
 * match exactly, so `/guides/news/` with a slash at the end finds nothing.
 */
export const findGuide = (language: string, path: string): Guide | undefined => {
  // The wider type lets any path serve as a key, where `Guides` would accept only its three
  // addresses.
  const guides: Record<string, Guide> = tables[language]!
  // A plain lookup would also find what objects inherit: the path `constructor` would return a
  // function instead of a guide.
  return Object.hasOwn(guides, path) ? guides[path] : undefined
}

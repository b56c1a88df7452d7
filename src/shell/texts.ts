/*
 * Holds texts in each supported language and picks one by locale. The `satisfies` clause makes the
 * compiler reject a text that lacks a language, while the ids stay exact, so a misspelt id does
 * not compile either.
 */
import { type Language, languageOf } from '../../platform/languages.ts'
import { runtime } from './runtime.ts'

/** The few texts that the main process shows itself. All others belong to the page. */
const texts = {
  'dialog.save': { en: 'Save', de: 'Speichern', es: 'Guardar' },
  'supportPack.chooseFolder': {
    en: 'Where to save the support pack? It holds logs, the running programs, and the databases of projects and styles',
    de: 'Wohin mit dem Supportpaket? Es enthält Protokolle, die laufenden Programme und die Datenbanken der Projekte und Stile',
    es: '¿Dónde guardar el paquete de soporte? Contiene registros, los programas en ejecución y las bases de datos de proyectos y estilos',
  },
  'errorPage.title': { en: 'Something went wrong', de: 'Etwas ist schiefgelaufen', es: 'Algo salió mal' },
  'errorPage.bodyPrefix': {
    en: 'Orvelle Tessary failed to start. Please try again, or copy the error details and send them to our ',
    de: 'Orvelle Tessary konnte nicht gestartet werden. Versuche es erneut oder kopiere die Fehlerdetails und sende sie an unseren ',
    es: 'Orvelle Tessary no pudo iniciarse. Vuelve a intentarlo o copia los detalles del error y envíalos a nuestro ',
  },
  'errorPage.bodyLink': { en: 'support', de: 'Support', es: 'soporte' },
  'errorPage.bodySuffix': { en: '.', de: '.', es: '.' },
  'errorPage.retry': { en: 'Retry', de: 'Erneut versuchen', es: 'Reintentar' },
  'errorPage.copyDetails': { en: 'Copy Error Details', de: 'Fehlerdetails kopieren', es: 'Copiar detalles del error' },
  'errorPage.copiedToast': {
    en: 'Error details copied to clipboard',
    de: 'Fehlerdetails in die Zwischenablage kopiert',
    es: 'Detalles del error copiados al portapapeles',
  },
} satisfies Record<string, Record<Language, string>>

/**
 * The default locale is read at each call, not when the module loads. Where `languageOf` finds no
 * language, English is used: "dialog.save" gives "Speichern" for `de` and "Save" for an
 * unsupported locale.
 */
export function getMainMessage(id: keyof typeof texts, locale: string = runtime.locale): string {
  return texts[id][languageOf(locale) ?? 'en']
}

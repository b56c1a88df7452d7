/*
 * Builds the submenus that decide something about one photograph: its tag, star rating, colour
 * label and rotation. Each one gets the photograph from the menu, marks the row that equals its
 * present value, and on a click hands the id and the chosen value to a function of `ratings.ts`.
 * The submenus keep no state of their own, so a mark moves only when a new `image` comes in.
 */
import { colorLabelThemeColours } from '../../filters/model/colorLabels.ts'
import { type Asset, colorLabels, type Rating } from '../../images/model/image.ts'
import { colours } from '../../ui/colours.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { ContextSubMenu } from '../../ui/menus/ContextMenu.tsx'
import { ColourSwatchDot } from '../../ui/pictures/ColourSwatchDot.tsx'
import {
  colorViaContextMenu,
  rateViaContextMenu,
  rotateViaContextMenu,
  tagViaContextMenu,
} from '../../viewer/ratings.ts'
import { ChoiceItem } from './ChoiceItem.tsx'

/**
 * Each submenu takes just the fields it needs out of `image`, so it can be rendered only when
 * there is a photograph.
 */
interface OfImage {
  image: Asset
}

/** `count` is the number of photographs that the menu changes. */
export function TagSubmenu({ image: { id, tag }, count }: OfImage & { count: number }) {
  // `count` only goes into the row texts, for their plural forms. The click passes `id` and the
  // value alone, so a different `count` changes the wording but not what is tagged.
  const { t } = useTranslation()
  // `as const` keeps the command names as literal types, so that `shortcut` gets an exact name and
  // not just a string. Unlike a rating or a colour, a tag needs no extra row to clear it, because
  // `untagged` is a value itself.
  const commands = { tagged: 'tag-image', untagged: 'untag-image', rejected: 'reject-image' } as const
  return (
    <ContextSubMenu title={t('images.contextMenu.tag.title')}>
      {(['tagged', 'untagged', 'rejected'] as const).map(value => (
        <ChoiceItem
          key={value}
          isSelected={tag === value}
          shortcut={commands[value]}
          onClick={() => tagViaContextMenu(id, value)}
        >
          {t({ id: `images.contextMenu.tag.${value}`, values: { count } })}
        </ChoiceItem>
      ))}
    </ContextSubMenu>
  )
}

/**
 * The order here is the order of the rows, with the best rating on top. A rating of 0 is not among
 * them: no rating is `null` and has its own row below.
 */
const ratings: readonly Rating[] = [5, 4, 3, 2, 1]

export function RatingSubmenu({ image: { id, rating } }: OfImage) {
  // For the value 3, the row shows ★★★, names the shortcut `rate-3-star` and stores 3.
  const { t } = useTranslation()
  return (
    <ContextSubMenu title={t('images.contextMenu.rating.title')}>
      {ratings.map(value => (
        <ChoiceItem
          key={value}
          isSelected={rating === value}
          shortcut={`rate-${value}-star`}
          onClick={() => rateViaContextMenu(id, value)}
        >
          <span className="text-11">{'★'.repeat(value)}</span>
        </ChoiceItem>
      ))}
      <ChoiceItem
        isSelected={rating === null}
        shortcut="clear-star-rating"
        onClick={() => rateViaContextMenu(id, null)}
      >
        {t('images.contextMenu.rating.none')}
      </ChoiceItem>
    </ContextSubMenu>
  )
}

export function ColorLabelSubmenu({ image: { id, color } }: OfImage) {
  // The swatch has no text, so each row also gets a `label` in words. The colour is found in two
  // steps, from the label to the name of a theme colour and from there to its value in `colours`.
  // The cast is needed because `toLowerCase` returns a plain string, while `shortcut` expects a
  // known name.
  const { t } = useTranslation()
  return (
    <ContextSubMenu title={t('images.contextMenu.color.title')}>
      {colorLabels.map(value => (
        <ChoiceItem
          key={value}
          isSelected={color === value}
          shortcut={`rate-${value.toLowerCase() as Lowercase<typeof value>}`}
          label={t({ id: 'toolbar.filters.color.value.ariaLabel', values: { color: value } }) as string}
          onClick={() => colorViaContextMenu(id, value)}
        >
          <ColourSwatchDot colour={colours[colorLabelThemeColours[value] as keyof typeof colours]} />
        </ChoiceItem>
      ))}
      <ChoiceItem
        isSelected={color === null}
        shortcut="clear-color-rating"
        onClick={() => colorViaContextMenu(id, null)}
      >
        {t('images.contextMenu.color.none')}
      </ChoiceItem>
    </ContextSubMenu>
  )
}

export function RotateSubmenu({ image: { id } }: OfImage) {
  // These rows have no `isSelected`, because a rotation is a step from the present position and
  // not a value that could be marked.
  const { t } = useTranslation()
  return (
    <ContextSubMenu title={t('images.contextMenu.rotate.title')}>
      <ChoiceItem shortcut="rotate-cw" onClick={() => rotateViaContextMenu(id, 'CW')}>
        {t('images.contextMenu.rotate.cw')}
      </ChoiceItem>
      <ChoiceItem shortcut="rotate-ccw" onClick={() => rotateViaContextMenu(id, 'CCW')}>
        {t('images.contextMenu.rotate.ccw')}
      </ChoiceItem>
    </ContextSubMenu>
  )
}

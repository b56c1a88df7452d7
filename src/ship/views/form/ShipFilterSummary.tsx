/*
 * Turns the current filters into a sentence with a small menu inside it for matching any or all of
 * them. The wording comes from describeShipFilters, while the menu writes the chosen method back
 * to the form, which leads to a new sentence. Without a text to show, the photographer is asked to
 * select a rating type instead.
 */
import { useState } from 'react'
import { useSelector } from 'react-redux'
import { selectFirstPassPlusEnabled } from '../../../preferences/select.ts'
import { formatLocaleList } from '../../../ui/locales/lists.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { DropdownMenu } from '../../../ui/menus/DropdownMenu.tsx'
import { describeShipFilters } from '../../model/filterSummary.ts'
import { useShipForm } from './useShipForm.ts'

/** Describes in one sentence which photographs the filters choose. */
export function ShipFilterSummary() {
  const { t, locale } = useTranslation()
  const { values, data } = useShipForm()
  const { filters, shipFilterMethod } = values.imageSelection
  const isFirstPassPlus = useSelector(selectFirstPassPlusEnabled)
  const text = describeShipFilters(filters, shipFilterMethod, isFirstPassPlus, {
    t,
    // Passes the locale along, so that the words are joined by the rules of the current language.
    list: (words, type) => formatLocaleList(locale, words, type),
  })
  // The menu is passed into the message as a value, so each translation can place it where its
  // grammar needs it. A count of 0 adds a second sentence saying that nothing matches.
  return (
    <div data-testid="ship-summary" className="min-h-10 text-14 leading-5">
      {text ? (
        <>
          <Message
            id="ship.shipFilters.summary.matchOfThese"
            values={{ shipFilterMethod: <FilterMethodMenu />, text }}
          />
          {!data.toShipCount && t('ship.shipFilters.summary.noImagesMatchCriteria')}
        </>
      ) : (
        t('ship.shipFilters.summary.pleaseSelectRatingType')
      )}
    </div>
  )
}

/**
 * Gives the order of the menu and the type of the translation keys: a further method here also
 * needs its own option text.
 */
const methods = ['any', 'all'] as const

function FilterMethodMenu() {
  const { t } = useTranslation()
  const { values, change } = useShipForm()
  const [open, setOpen] = useState(false)
  const { shipFilterMethod } = values.imageSelection
  const label = (method: (typeof methods)[number]) => t(`ship.shipFilters.summary.filterMethod.option.${method}`)
  return (
    <DropdownMenu
      open={open}
      setOpen={setOpen}
      testId="ship-summary-fitler-method"
      rootClassName="inline-block"
      buttonClassName="underline hover:text-stealthBomber dark:hover:text-white"
      icon={label(shipFilterMethod)}
      items={methods.map(method => ({
        type: 'tick',
        testId: `ship-summary-fitler-method-${method}`,
        content: label(method),
        isSelected: method === shipFilterMethod,
        onClick: () => change('imageSelection', { shipFilterMethod: method }),
      }))}
    />
  )
}

/*
 * Lays out the live key caps next to the rating exercise in three groups: stars, colours and tags.
 * The caps just light up; the rating itself is done by the demo, which listens to the same keys
 * separately.
 */
import type { ReactNode } from 'react'
import { colours } from '../../ui/colours.ts'
import { Message } from '../../ui/locales/Message.tsx'
import type { PlainMessageId } from '../../ui/locales/messages.ts'
import { LightThemeRoot } from '../../ui/ThemeRoot.tsx'
import { LiveKeyCap } from './LiveKeyCap.tsx'

/**
 * These keys must agree with the colour shortcuts in keys.ts, or a cap would show the wrong label
 * colour. Number-like properties come first in ascending order, so the caps appear as 6, 7, 8, 9,
 * p.
 */
const colorKeys = { 6: colours.voltorb, 7: colours.abra, 8: colours.metapod, 9: colours.gyarados, p: colours.rattata }

/** The keys for rating, each in the colour of its label. */
export const RatingKeysPanel = () => (
  <LightThemeRoot>
    <div className="flex w-[244px] shrink-0 flex-col gap-5 rounded-md bg-mankey p-5 text-gumboot">
      <Keys heading="onboarding.culling.ratePhotos.keyboard.stars">
        {['1', '2', '3', '4', '5'].map(key => (
          <LiveKeyCap key={key} keyName={key} size="medium" />
        ))}
      </Keys>
      <Keys heading="onboarding.culling.ratePhotos.keyboard.colors">
        {Object.entries(colorKeys).map(([key, color]) => (
          <LiveKeyCap key={key} keyName={key} color={color} size="medium" />
        ))}
      </Keys>
      <Keys heading="onboarding.culling.ratePhotos.keyboard.tags">
        <LiveKeyCap keyName="t" color={colours.tagged} size="medium" />
        <LiveKeyCap keyName="x" color={colours.rejected} size="medium" />
      </Keys>
    </div>
  </LightThemeRoot>
)

/**
 * A titled row of caps. The heading is a message id, so it is translated here.
 */
const Keys = ({ heading, children }: { heading: PlainMessageId; children: ReactNode }) => (
  <section>
    <h2 className="mb-2 font-semibold text-11 uppercase tracking-wideish">
      <Message id={heading} />
    </h2>
    <div className="flex gap-2">{children}</div>
  </section>
)

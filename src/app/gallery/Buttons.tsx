/*
 * Renders a gallery section that shows each listed button variant in six forms: full size and
 * compact, each of them normal, loading and disabled. Samples for LinkButton and for the tooltip's
 * orientations and alignments follow. The variant name serves as React key across both lists, so a
 * name may appear only once in the two together.
 */
import { Button, type ButtonVariant } from '../../ui/buttons/Button.tsx'
import { LinkButton } from '../../ui/buttons/LinkButton.tsx'
import { cn } from '../../ui/cn.ts'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'
import { Sample, Section } from './Sample.tsx'

const themed: ButtonVariant[] = ['primary', 'secondary', 'danger', 'dark', 'edit-primary', 'edit-secondary']
/**
 * The type rejects a name that is no ButtonVariant, but it does not notice a missing one: a new
 * variant has to be added by hand to appear.
 */
const plain: ButtonVariant[] = [
  'pukeko',
  'pukeko-outlined',
  'puweto',
  'mohua',
  'caspar',
  'stealthBomber',
  'takahe',
  'outlined',
  'outlined-grey',
  'primary-dark-bg',
  'secondary-dark-bg',
]
/**
 * Variants that get a dark ground behind them. `^` binds to `edit` alone, while the other two
 * alternatives match anywhere: 'edit-primary', 'dark' and 'primary-dark-bg' match, and so does
 * 'pukeko-outlined', but 'pukeko' and 'outlined' do not.
 */
const forDarkGround = /^edit|dark|pukeko-outlined/

export function Buttons() {
  return (
    <Section title="Buttons">
      {[...themed, ...plain].map(variant => (
        <Sample key={variant} name={variant} className={cn(forDarkGround.test(variant) && 'bg-tui p-4')}>
          <Button variant={variant} className="w-auto">
            Continue
          </Button>
          <Button variant={variant} className="w-auto" loading>
            Continue
          </Button>
          <Button variant={variant} className="w-auto" disabled>
            Continue
          </Button>
          <Button variant={variant} compact>
            Continue
          </Button>
          <Button variant={variant} compact loading>
            Continue
          </Button>
          <Button variant={variant} compact disabled>
            Continue
          </Button>
        </Sample>
      ))}
      <Sample name="LinkButton">
        <LinkButton>Learn more</LinkButton>
      </Sample>
      <Sample name="Tooltip">
        {(['above', 'below', 'left', 'right'] as const).map(orientation => (
          <Tooltip key={orientation} text={`Shown ${orientation}`} shortcut="CmdOrCtrl+Up" orientation={orientation}>
            <Button variant="secondary">Tooltip {orientation}</Button>
          </Tooltip>
        ))}
        {(['left', 'right'] as const).map(alignment => (
          <Tooltip key={alignment} text="A longer text for an edge" alignment={alignment}>
            <Button variant="secondary">below, {alignment}</Button>
          </Tooltip>
        ))}
      </Sample>
    </Section>
  )
}

/*
 * Edits the ellipsoid group of the draft. Choosing from the list passes on a built-in ellipsoid,
 * whereas entering an axis or an inverse flattening builds a user-defined one from the present
 * ellipsoid with that number replaced.
 */
import { realText } from '../../app/numbers.ts'
import { ltrText, tr } from '../../app/texts.ts'
import { SectionCard } from '../../app/ui/cards.tsx'
import { useValue } from '../../app/ui/hooks.tsx'
import { ChoiceRow } from '../../app/ui/rows.tsx'
import { builtinEllipsoids, ellipsoidDisplayName, userDefinedEllipsoid } from './builtinEllipsoids.ts'
import { type Draft, NumberRow, useDraftGroup } from './editorRows.tsx'

/** A built-in ellipsoid, or one with an axis and a flattening of the user's own. */
export function EllipsoidPage({ draft }: { draft: Draft }) {
  const { ellipsoid } = useValue(draft)
  // Just the setter is taken, as the present value was read above.
  const [, change] = useDraftGroup(draft, 'ellipsoid')
  const { a, rf } = ellipsoid
  // The selected value is looked up by name so that it is the very object found in items; an
  // ellipsoid of the user's own matches none and is passed as it is. A sphere has no flattening,
  // so its 1/f is infinite and shown as ∞.
  return (
    <SectionCard>
      <ChoiceRow
        title={tr('Ellipsoid', 'بیضوی')}
        value={builtinEllipsoids.find(({ name }) => name === ellipsoid.name) ?? ellipsoid}
        items={builtinEllipsoids}
        label={ellipsoidDisplayName}
        onChange={change}
      />
      <NumberRow
        title={tr('Semimajor Axis', 'نیم‌قطر بزرگ')}
        value={a}
        unit="m"
        above={0}
        onChange={(value) => change(userDefinedEllipsoid(ellipsoid, { a: value }))}
      />
      <NumberRow
        title={ltrText('1/f')}
        dialogTitle={tr('1/f (inverse flattening)', '1/f (وارون پهن‌شدگی)')}
        value={rf}
        shown={Number.isFinite(rf) ? realText(rf) : '∞'}
        above={1}
        onChange={(value) => change(userDefinedEllipsoid(ellipsoid, { rf: value }))}
      />
    </SectionCard>
  )
}

/*
 * Draws the page of any group listed in `transformations`, so that such a group needs a
 * description there and no component of its own. The name picks both the description and the group
 * of the draft; a switch, an optional choice and the number rows follow from them, and every edit
 * goes back as a change of one key.
 */
import { realText } from '../../app/numbers.ts'
import { tr } from '../../app/texts.ts'
import { SectionCard } from '../../app/ui/cards.tsx'
import { ChoiceRow, SwitchRow } from '../../app/ui/rows.tsx'
import { AngleRow, type Draft, metresText, NumberRow, useDraftGroup } from './editorRows.tsx'
import { type ParameterRow, transformations } from './transformations.ts'

/** A group of values behind a switch; they stay while it is off. */
export function TransformationPage({ name, draft }: { name: keyof typeof transformations; draft: Draft }) {
  const [group, changeGroup] = useDraftGroup(draft, name)
  // Widened so that keys known only at run time can be read; the exact type of the group depends
  // on `name`.
  const values: Record<string, number | string | boolean> = group
  // Wraps one key for the merge into the group: `change('dx', 12.5)` passes on `{ dx: 12.5 }` and
  // leaves the rest alone.
  const change = (key: string, value: number | string | boolean) => changeGroup({ [key]: value })
  const { choice, rows } = transformations[name]
  // Undefined for a group without a choice. For `vertAdj`, the rows marked `only: 'slope'` pass
  // the filter below just while the chosen type is `slope`.
  const chosen = choice && values[choice.key]
  return (
    <SectionCard>
      <SwitchRow
        title={tr('Use', 'استفاده')}
        value={group.use}
        onChange={(isUsed) => change('use', isUsed)}
      />
      {group.use && choice && (
        <ChoiceRow
          title={choice.title}
          value={String(chosen)}
          items={Object.keys(choice.labels)}
          label={(item) => choice.labels[item]}
          onChange={(item) => change(choice.key, item)}
        />
      )}
      {group.use &&
        rows
          .filter(({ only }) => only === undefined || only === chosen)
          .map((row) => (
            <Parameter
              key={row.key}
              row={row}
              value={Number(values[row.key])}
              onChange={(value) => change(row.key, value)}
            />
          ))}
    </SectionCard>
  )
}

function Parameter({
  row: { title, unit, form, above },
  value,
  onChange,
}: {
  row: ParameterRow<string>
  value: number
  onChange: (value: number) => void
}) {
  // Returns early because an angle has its own dialog; `unit` and `above` have no effect on such a
  // row.
  if (form === 'angle') return <AngleRow kind="rotation" title={title} value={value} onChange={onChange} />
  // For 12.5 with unit m, `metres` writes three decimals and `with-unit` the shortest form
  // followed by m. Without a form this is undefined, and `NumberRow` falls back to the bare
  // number.
  const shown = form === 'metres' ? metresText(value) : form ? `${realText(value)} ${unit}` : undefined
  return <NumberRow title={title} value={value} shown={shown} unit={unit} above={above} onChange={onChange} />
}

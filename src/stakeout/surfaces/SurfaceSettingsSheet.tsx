/*
 * Shows the sheet that changes how the design surface is raised, referenced and drawn while the
 * stakeout goes on behind it. Offset and exaggeration go into the shared surfaceSettings holder,
 * where the stakeout screen picks them up at once. The height reference is part of the surface's
 * record instead, so it is changed in currentDesignSurface and also written to the library. There
 * is nothing to confirm or undo: the OK button merely closes the sheet.
 */
import Add from '@mui/icons-material/Add'
import Remove from '@mui/icons-material/Remove'
import Tune from '@mui/icons-material/Tune'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Radio from '@mui/material/Radio'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { showMessage } from '../../app/messages.ts'
import { openScreen, openSheet } from '../../app/navigation.ts'
import { fixedText, readTypedNumber } from '../../app/numbers.ts'
import { type Text, tr } from '../../app/texts.ts'
import { MainActionButton } from '../../app/ui/actions.tsx'
import { LayerTitle } from '../../app/ui/Dialogs.tsx'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { NumberField } from '../../app/ui/NumberField.tsx'
import { ValueRow } from '../../app/ui/rows.tsx'
import { type HeightReference, heightIn } from '../../survey/heights.ts'
import type { GuidanceRun } from '../guidanceRun.ts'
import {
  changeSurfaceSettings,
  currentDesignSurface,
  type DesignSurface,
  surfaceSettings,
} from './designSurface.ts'
import { updateSurface } from './surfaceLibrary.ts'
import { heightReferenceLabels } from './surfaceTexts.ts'

const title = tr('Surface Settings', 'تنظیمات سطح')

/** What raises the design, what its heights are counted from, and how the body is drawn. Each change counts at once. */
export function showSurfaceSettings(surface: DesignSurface | undefined, run: GuidanceRun): void {
  // The surface is handed over once, when the sheet opens, and may be undefined; the sheet then
  // leaves out the choice of height reference.
  void openSheet<void>((close) => <SurfaceSettingsSheet surface={surface} run={run} close={close} />)
}

function Heading({ text }: { text: Text }) {
  const t = useText()
  return (
    <Typography component="h3" sx={{ fontWeight: 700 }}>
      {t(text)}
    </Typography>
  )
}

function SurfaceSettingsSheet({
  surface,
  run,
  close,
}: {
  surface: DesignSurface | undefined
  run: GuidanceRun
  close: () => void
}) {
  const t = useText()
  // Only the exaggeration is taken from here. The offset is shown from a text of its own, so that
  // a half-typed number is not overwritten.
  const { exaggeration } = useValue(surfaceSettings)
  const [offset, setOffset] = useState(() => surfaceSettings.value.verticalOffsetM.toFixed(3))

  // Starts from the setting in force, not from the text in the field. If the field holds something
  // unreadable, a tap counts from the last number that was read and replaces the text. Example:
  // 0.1 + 0.05 gives 0.15000000000000002 in floating point; as 150 millimetres it becomes 0.15
  // again.
  function raise(byM: number): void {
    // Counted in millimetres, so that many taps add up exactly.
    const verticalOffsetM = Math.round(1000 * (surfaceSettings.value.verticalOffsetM + byM)) / 1000
    changeSurfaceSettings({ verticalOffsetM })
    // The field doesn't follow the setting by itself, so its text has to be set along with it.
    setOffset(fixedText(verticalOffsetM, 3))
  }

  // Tapping the exaggeration already chosen makes the exclusive button group report null; the test
  // of next ignores that, so one factor stays selected.
  return (
    <Box sx={{ p: 2, display: 'grid', gap: 1.5 }}>
      <LayerTitle>{t(title)}</LayerTitle>
      <Heading text={tr('Vertical offset', 'آفست ارتفاعی')} />
      <Box sx={{ display: 'grid', gridTemplateColumns: 'auto minmax(0, 1fr) auto', gap: 1 }}>
        <Button variant="outlined" startIcon={<Remove />} onClick={() => raise(-0.05)} sx={{ minHeight: 56 }}>
          <bdi dir="ltr">0.05 m</bdi>
        </Button>
        <NumberField
          label={tr('Offset', 'آفست')}
          value={offset}
          unit="m"
          signed
          onChange={(text) => {
            setOffset(text)
            // A text that is no number, such as a lone minus sign, leaves the last offset in force
            // while typing goes on.
            const verticalOffsetM = readTypedNumber(text)
            // A typed offset is taken unrounded, but the next tap rounds it: 0.0124 raised by 0.05
            // is 62.4 millimetres, which becomes 0.062.
            if (typeof verticalOffsetM === 'number') changeSurfaceSettings({ verticalOffsetM })
          }}
        />
        <Button variant="outlined" startIcon={<Add />} onClick={() => raise(0.05)} sx={{ minHeight: 56 }}>
          <bdi dir="ltr">0.05 m</bdi>
        </Button>
      </Box>
      <Typography variant="body2" color="textSecondary">
        {t(tr('Raises (+) or lowers (−) the whole surface.', 'کل سطح را بالا (+) یا پایین (−) می‌برد.'))}
      </Typography>
      {surface && <ReferenceChoice surface={surface} run={run} />}
      <Heading text={tr('Vertical exaggeration', 'اغراق ارتفاعی')} />
      <ToggleButtonGroup
        exclusive
        fullWidth
        color="primary"
        value={exaggeration}
        aria-label={t(tr('Vertical exaggeration', 'اغراق ارتفاعی'))}
        onChange={(_event, next: number | null) => next && changeSurfaceSettings({ exaggeration: next })}
      >
        {[1, 2, 3, 5].map((factor) => (
          <ToggleButton key={factor} value={factor} sx={{ minHeight: 48 }}>
            x{factor}
          </ToggleButton>
        ))}
      </ToggleButtonGroup>
      <Typography variant="body2" color="textSecondary">
        {t(
          tr(
            'Stretches the 3D view only. Cut and fill are always true scale.',
            'فقط نمای سه‌بعدی را کشیده می‌کند؛ خاک‌برداری و خاک‌ریزی همیشه مقیاس واقعی است.',
          ),
        )}
      </Typography>
      <ValueRow
        icon={Tune}
        title={tr('Stakeout Settings', 'تنظیمات پیاده‌سازی')}
        onClick={() => {
          // Closed first, so that the sheet isn't left open together with the settings screen.
          close()
          void openScreen('stakeoutSettings')
        }}
      />
      <MainActionButton label={tr('OK', 'تأیید')} onClick={close} />
    </Box>
  )
}

/** Belongs to the surface: it is kept with it. The rover's height in each reference helps to tell them apart. */
function ReferenceChoice({ surface, run }: { surface: DesignSurface; run: GuidanceRun }) {
  const t = useText()
  const { epoch } = useValue(run.state)
  // The surface handed to the sheet is the one from its opening and still carries the old record
  // after a choice. The holder has the new one, and without reading it the radio buttons would not
  // move.
  const current = useValue(currentDesignSurface)?.record ?? surface.record
  const label = tr('Height reference', 'مرجع ارتفاع')

  async function choose(heightReference: HeightReference): Promise<void> {
    // One object goes both to the holder and to updateSurface. isSurfaceInUse compares records by
    // identity, so two equal copies would not count as the same surface.
    const record = { ...current, heightReference }
    // Takes effect before the library has answered, so guidance changes at once. Triangles, mesh
    // and drawing are carried over, because the reference doesn't alter them. If saving fails, the
    // choice still holds in memory and the message tells that it was not kept.
    currentDesignSurface.value = { ...surface, record }
    if (!(await updateSurface(record))) {
      showMessage(tr('The library could not be saved.', 'کتابخانه ذخیره نشد.'), { kind: 'error' })
    }
  }

  return (
    <div role="radiogroup" aria-label={t(label)}>
      <Heading text={label} />
      {(Object.keys(heightReferenceLabels) as HeightReference[]).map((reference) => {
        // Follows the rover with each epoch. Before the first one it is undefined and the row
        // shows dashes, though the reference can still be chosen.
        const heightM = epoch && heightIn(reference, epoch)
        // Being a label, the whole row with its height selects the radio button, which makes it
        // easier to hit.
        return (
          <Box
            key={reference}
            component="label"
            sx={{ display: 'flex', alignItems: 'center', minHeight: 52, cursor: 'pointer' }}
          >
            <Radio checked={current.heightReference === reference} onChange={() => void choose(reference)} />
            <span>
              {t(heightReferenceLabels[reference])}
              <Typography component="span" variant="body2" color="textSecondary" sx={{ display: 'block' }}>
                <bdi dir="ltr">{heightM === undefined ? '----' : `${heightM.toFixed(3)} m`}</bdi>
              </Typography>
            </span>
          </Box>
        )
      })}
    </div>
  )
}

/*
 * Occupies one point at a time for PPK: the operator fills in the form, starts, and watches the
 * epochs count up. The running occupation is held outside the component, in `occupation`; the
 * form, the last count and the busy flag are local state. While an occupation runs, its mark takes
 * the place of the form in the rows, and these are locked. Starting and the recording switch go
 * through `exchange`, whereas the stop button and a confirmed exit both call `giveUpOccupation`.
 */
import PlayArrow from '@mui/icons-material/PlayArrow'
import Stop from '@mui/icons-material/Stop'
import { useState } from 'react'
import { showConfirmDialog } from '../../app/dialogs.ts'
import { tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Notice, SectionCard } from '../../app/ui/cards.tsx'
import { useClock, useValue } from '../../app/ui/hooks.tsx'
import { useBackGuard } from '../../app/ui/layerContext.tsx'
import { SwitchRow, ValueRow } from '../../app/ui/rows.tsx'
import { currentAntennaHeight, setAntennaHeight } from '../link/antennaHeight.ts'
import { useLiveValue } from '../link/useLiveValue.tsx'
import type { AntennaRecord } from '../protocols/records.ts'
import { FormRow } from '../settings/FormRow.tsx'
import { ReceiverPage, useTakesSettings } from '../settings/ReceiverPage.tsx'
import type { Row } from '../settings/settingsForm.ts'
import {
  antennaOffsetMm,
  giveUpOccupation,
  markHeightText,
  nextMarkName,
  occupation,
  occupiedEpochs,
  setRawRecording,
  startPointMark,
} from './pointMarks.ts'

interface MarkValues {
  name: string
  code: string
  epochs: number
  poleM: number
}

const separators = ',+|'
const rows = {
  name: {
    kind: 'text',
    key: 'name',
    title: tr('Pt ID', 'نام نقطه'),
    subtitle: tr('Point name recorded with the mark', 'نام نقطه که همراه نشانه ثبت می‌شود'),
    separators,
  },
  code: {
    kind: 'text',
    key: 'code',
    title: tr('Code', 'کد'),
    subtitle: tr('Optional feature code', 'کد عارضه (اختیاری)'),
    separators,
  },
  epochs: {
    kind: 'number',
    key: 'epochs',
    title: tr('Epochs to occupy', 'تعداد اپوک‌ها'),
    subtitle: tr('One epoch is a second', 'هر اپوک یک ثانیه است'),
    decimals: 0,
    min: 1,
    whole: true,
  },
  pole: {
    kind: 'number',
    key: 'poleM',
    title: tr('Antenna Height', 'ارتفاع آنتن'),
    subtitle: tr(
      'Pole height; the phase-centre offset is added for the mark',
      'ارتفاع ژالن؛ فاصله تا مرکز فاز برای نشانه افزوده می‌شود',
    ),
    decimals: 3,
    unit: 'm',
    min: 0,
    max: 100,
  },
} satisfies Record<string, Row<MarkValues>>

/** Marks the occupations of points in the raw data that a SANDING receiver records. */
export default function SandingPpkMarkerScreen() {
  const ready = useTakesSettings('sanding')
  const running = useValue(occupation)
  // A negative stored height counts as zero, in the row as well as in the mark height worked out
  // from it.
  const poleM = Math.max(0, useValue(currentAntennaHeight))
  const antenna = useLiveValue('device_antenna_mm') as AntennaRecord | ''
  const isRecording = useLiveValue('device_ppk') === true
  const [form, setForm] = useState({ name: 'pt1', code: '', epochs: 10 })
  const [lastEpochs, setLastEpochs] = useState(0)
  const [busy, setBusy] = useState(false)
  // The count comes from `occupiedEpochs` during rendering, so the page has to render regularly
  // for it to move.
  useClock(250)
  // Once the occupation is given up there is nothing left to confirm, so the guard is dropped
  // although `running` is still set.
  useBackGuard(running && !running.isGivenUp ? confirmEnd : undefined)

  // A running mark shows what it was started with, whatever the local form holds, for instance
  // after the page has been opened anew.
  const mark = running?.mark ?? form
  const count = running ? occupiedEpochs(running) : lastEpochs
  // A running mark keeps the height it was started with. Before that, the pole is converted to
  // millimetres and the offset added: 1.8 m with an offset of 65.2 mm gives 1800 + 65.2 = 1865.2.
  const heightMm = running?.mark.heightMm ?? poleM * 1000 + antennaOffsetMm(antenna)
  // Taken back out of the total, so it can carry a tiny rounding error. The subtitle therefore
  // compares it with 0.05, below which one decimal would print as 0.0, and not with zero.
  const offsetMm = heightMm - poleM * 1000

  // The pole height goes to the shared antenna height and not into the form, so it is split off
  // first. The name is tidied on each change, also when another row was edited: a name of blanks
  // becomes `pt1`, so a mark does not start without one.
  function change({ poleM: nextPoleM, ...changes }: Partial<MarkValues>): void {
    if (nextPoleM !== undefined) setAntennaHeight(nextPoleM)
    setForm((before) => ({ ...before, ...changes, name: (changes.name ?? before.name).trim() || 'pt1' }))
  }

  // The flag is cleared on failure too; otherwise one failed exchange would leave the rows and the
  // start button locked.
  async function exchange(commands: () => Promise<unknown>): Promise<void> {
    setBusy(true)
    await commands().finally(() => setBusy(false))
  }

  // The callback works with the form as it was at the start, which the locked rows keep unchanged.
  // The name moves on once the wanted epochs are reached: with 10 asked for, 10 brings the next
  // name, while 7 keeps the name for another try.
  const start = () =>
    exchange(() =>
      startPointMark({ ...form, heightMm }, poleM, (epochs) => {
        // Keeps the count on the page after `running` is gone, when `occupiedEpochs` has nothing
        // left to count from.
        setLastEpochs(epochs)
        if (epochs >= form.epochs) change({ name: nextMarkName(form.name) })
      }),
    )

  // The pole height is laid over the mark or the form, as neither holds it under `poleM`. Rows are
  // locked during an exchange as well as during an occupation.
  const shared = {
    values: { ...mark, poleM },
    disabled: busy || running !== undefined,
    onChange: change,
  }
  return (
    <ReceiverPage
      title={tr('PPK Survey', 'برداشت PPK')}
      family="sanding"
      questions={['GET,DEVICE.RECORD.RTK_RECORD', 'GET,ANTENNA.INFO']}
      footer={
        <ActionBar>
          {running ? (
            <MainActionButton
              label={tr('Stop', 'توقف')}
              detail={`(${count} / ${mark.epochs})`}
              icon={Stop}
              color="error"
              working={running.isGivenUp}
              onClick={giveUpOccupation}
            />
          ) : (
            <MainActionButton
              label={tr('Start', 'شروع')}
              icon={PlayArrow}
              busy={busy}
              disabled={!ready}
              onClick={() => void start()}
            />
          )}
        </ActionBar>
      }
    >
      {running && !ready && (
        <Notice
          kind="warning"
          text={tr(
            'The mark stays open in the receiver until it is connected again. Stay on the point.',
            'نشانه تا اتصال دوباره در گیرنده باز می‌ماند. روی نقطه بمانید.',
          )}
        />
      )}
      <SectionCard>
        <ValueRow
          title={tr('Epochs', 'اپوک‌ها')}
          value={running || count > 0 ? `\u2066${count} / ${mark.epochs}\u2069` : ''}
        />
      </SectionCard>
      <SectionCard>
        <FormRow row={rows.name} {...shared} />
        <FormRow row={rows.code} {...shared} />
        <FormRow row={rows.epochs} {...shared} />
      </SectionCard>
      <SectionCard>
        <ValueRow
          title={tr('Antenna Height Type', 'نوع ارتفاع آنتن')}
          value={tr('Pole Height', 'ارتفاع ژالن')}
        />
        <FormRow row={rows.pole} {...shared} />
        <ValueRow
          title={tr('Mark height', 'ارتفاع نشانه')}
          subtitle={
            offsetMm < 0.05
              ? tr(
                  'No antenna offset known — sending pole height',
                  'فاصله آنتن معلوم نیست — ارتفاع ژالن فرستاده می‌شود',
                )
              : tr(
                  `Pole ${(poleM * 1000).toFixed(0)} mm + ${offsetMm.toFixed(1)} mm offset`,
                  `ژالن \u2066${(poleM * 1000).toFixed(0)} mm\u2069 + فاصله \u2066${offsetMm.toFixed(1)} mm\u2069`,
                )
          }
          value={`${markHeightText(heightMm)} mm`}
        />
      </SectionCard>
      <SectionCard>
        <SwitchRow
          title={tr('Record Static Data', 'ثبت داده استاتیک')}
          value={isRecording}
          disabled={shared.disabled || !ready}
          onChange={(isOn) => void exchange(() => setRawRecording(isOn, poleM))}
        />
      </SectionCard>
    </ReceiverPage>
  )
}

/** Left open, the mark would take the epochs of the way to the next point. */
async function confirmEnd(): Promise<boolean> {
  const isSure = await showConfirmDialog({
    title: tr('A point is being occupied', 'نقطه‌ای در حال اشغال است'),
    text: tr(
      'Leaving ends the occupation and closes its mark.',
      'با خروج، اشغال نقطه پایان می‌یابد و نشانه آن بسته می‌شود.',
    ),
    confirm: tr('End and leave', 'پایان و خروج'),
    danger: true,
  })
  // The occupation ends after a yes and before the answer is handed back; a no leaves it running
  // and keeps the operator on the page.
  if (isSure) giveUpOccupation()
  return isSure
}

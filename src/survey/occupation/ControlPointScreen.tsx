/*
 * Takes one control point from the start of collecting to the stored row. The outer component owns
 * the run and closes it on leaving; the page inside follows the run's state and shows the scatter
 * until there is a result, then the result. Name and code are drafts of the page, joined to the
 * solution when saving. The first accepted epoch is what enables Stop and arms the question before
 * going back.
 */
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Typography from '@mui/material/Typography'
import { useEffect, useState } from 'react'
import { showConfirmDialog } from '../../app/dialogs.ts'
import type { ScreenProps } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { useBackGuard } from '../../app/ui/layerContext.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { SizeReportingBox } from '../../app/ui/SizeReportingBox.tsx'
import { currentAntennaHeight } from '../../receiver/link/antennaHeight.ts'
import { meanOfEpochs } from '../epochMean.ts'
import { movedNote } from '../epochSpread.ts'
import { EpochScatter } from '../graphics/EpochScatter.tsx'
import { currentPointCode, currentPointName } from '../nextPoint.ts'
import { buildPointQualityRecord } from '../pointRecord.ts'
import { CollectionActions } from './CollectionActions.tsx'
import { CollectionHeader } from './CollectionHeader.tsx'
import { ControlPointResult } from './ControlPointResult.tsx'
import type { Occupation } from './occupation.ts'
import { OccupationRun } from './occupationRun.ts'
import { readOccupationSettings } from './occupationSettings.ts'
import { occupationStatusText } from './occupationStatus.ts'
import { PointKeeper } from './pointKeeper.ts'

/** Measures a control point in several sessions, each with a fix of its own. */
export default function ControlPointScreen({ close }: ScreenProps) {
  // Undefined on the first render, before the effect has run. The page is mounted after that, so
  // it can count on having a run.
  const [run, setRun] = useState<OccupationRun>()
  // The run is made in the effect, not while rendering, so that every run has a cleanup that
  // closes it, also when React's strict mode mounts twice. With the empty list the settings are
  // read once: a change made while collecting does not reach this run.
  useEffect(() => {
    // The end of collecting is a call for attention, not yet a success.
    const begun = new OccupationRun(readOccupationSettings(), 'control', () => 'warning')
    setRun(begun)
    return () => begun.close()
  }, [])
  return run && <ControlPointPage run={run} close={close} />
}

function ControlPointPage({ run, close }: { run: OccupationRun; close: () => void }) {
  const t = useText()
  const state = useValue(run.state)
  const { occupation, result } = state
  // The initializer makes one keeper for the life of the page, so its saving state and its problem
  // survive each render that a new epoch causes.
  const [keeper] = useState(() => new PointKeeper())
  // Copied once at mounting: later changes of the shared name and code do not overwrite what is
  // being typed, and typing does not change them.
  const [naming, setNaming] = useState(() => ({ name: currentPointName.value, code: currentPointCode.value }))
  // Without an epoch there is nothing to lose, so no guard is set.
  useBackGuard(occupation.epochs.length > 0 ? confirmDiscard : undefined)

  async function save(): Promise<void> {
    if (!result) return
    const { solution, quality } = result
    const [name, code] = [naming.name.trim(), naming.code.trim()]
    const antennaHeightM = currentAntennaHeight.value
    // The solution is spread first, so the fields named after it win. The const assertion keeps
    // the type as the literal CONTROL instead of a plain string.
    const point = { ...solution, name, code, type: 'CONTROL', antennaHeightM } as const
    const row = buildPointQualityRecord(point, quality)
    // The page closes only after the keeper reports success. Otherwise it stays open with its
    // epochs and naming, the footer can show the keeper's problem, and OK can be pressed again.
    if (await keeper.save(row, movedNote(occupation.epochs, solution))) close()
  }

  // The ring counts over all sessions: 10 epochs in each of 2 sessions make a target of 20.
  return (
    <Screen
      title={tr('Control Point', 'نقطه کنترل')}
      footer={
        <CollectionActions
          keeper={keeper}
          isDone={result !== undefined}
          canStop={occupation.epochs.length > 0}
          onStop={() => run.stop()}
          onSave={() => void save()}
        >
          <Button variant="outlined" onClick={close}>
            {t(tr('Cancel', 'انصراف'))}
          </Button>
        </CollectionActions>
      }
    >
      <CollectionHeader
        count={occupation.epochs.length}
        target={occupation.settings.epochsPerSession * occupation.settings.sessions}
        isDone={result !== undefined}
        ringPx={68}
      >
        <Typography sx={{ fontWeight: 700, fontSize: 17 }}>{t(progressText(occupation))}</Typography>
        <Typography role="status" sx={{ fontSize: 15, opacity: 0.9 }}>
          {t(occupationStatusText(state))}
        </Typography>
      </CollectionHeader>
      {result ? (
        <ControlPointResult
          result={result}
          qualifyRatePct={occupation.settings.qualifyRatePct}
          naming={naming}
          onNaming={setNaming}
        />
      ) : (
        <ScatterCard occupation={occupation} />
      )}
    </Screen>
  )
}

/** Going back is easily done by mistake, and an occupation takes minutes. */
function confirmDiscard(): Promise<boolean> {
  return showConfirmDialog({
    title: tr('Discard this occupation?', 'این برداشت دور انداخته شود؟'),
    confirm: tr('Discard', 'دور انداختن'),
    danger: true,
  })
}

/**
 * The session counts from 0, hence the + 1. The epochs are those of the current session, unlike
 * the ring's: at the end of 2 × 10 epochs this reads 2/2 and 10/10.
 */
function progressText({ session, sessionEpochs, settings }: Occupation): Text {
  const [sessions, epochs] = [
    `${session + 1}/${settings.sessions}`,
    `${sessionEpochs}/${settings.epochsPerSession}`,
  ]
  return tr(`Session ${sessions}  ·  Epoch ${epochs}`, `دور ${sessions}  ·  اپک ${epochs}`)
}

function ScatterCard({ occupation }: { occupation: Occupation }) {
  const t = useText()
  // Stays 0 × 0 until the box has reported its size; the plot is drawn 200 px wide until then.
  // Later 340 × 500 gives 340, and 180 × 400 still gives 200.
  const [area, setArea] = useState({ width: 0, height: 0 })
  const { epochs, settings } = occupation
  // The measuring box is positioned absolutely, so it takes the size of the free area without
  // adding to it. The minHeight of 0 around it lets that area shrink again below the size of a
  // plot already drawn.
  return (
    <Box
      component="section"
      sx={{
        flex: 1,
        minHeight: 260,
        display: 'flex',
        flexDirection: 'column',
        gap: 1,
        p: 1.5,
        borderRadius: '18px',
        border: 1,
        borderColor: 'divider',
        bgcolor: 'background.paper',
      }}
    >
      <Box sx={{ flex: 1, minHeight: 0, position: 'relative', display: 'grid', placeItems: 'center' }}>
        <Box sx={{ position: 'absolute', inset: 0 }}>
          <SizeReportingBox fill onSize={setArea} />
        </Box>
        <EpochScatter
          epochs={epochs}
          mean={epochs.length > 0 ? meanOfEpochs(epochs) : undefined}
          planeLimitM={settings.planeLimitM}
          size={Math.max(200, Math.min(area.width, area.height))}
        />
      </Box>
      <Typography variant="body2" color="textSecondary" sx={{ textAlign: 'center' }}>
        {t(
          tr(
            'Accepted epochs against the running mean. The circle is the plane limit.',
            'اپک‌های پذیرفته‌شده نسبت به میانگین جاری. دایره حد مجاز مسطح است.',
          ),
        )}
      </Typography>
    </Box>
  )
}

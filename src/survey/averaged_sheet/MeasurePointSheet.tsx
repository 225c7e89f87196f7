/*
 * Runs a point measurement in a dialog and hands the result to the screen that asked. Starting
 * commits the typed antenna height and creates an attempt, whose run collects epochs and publishes
 * its state; the sheet redraws from that state. Once there is a result, the user either measures
 * again, which replaces the attempt, or uses the point, which closes the dialog with it. Name,
 * height and save choice live in the sheet, so they outlast an attempt.
 */
import Check from '@mui/icons-material/Check'
import Close from '@mui/icons-material/Close'
import PlayArrow from '@mui/icons-material/PlayArrow'
import Refresh from '@mui/icons-material/Refresh'
import Stop from '@mui/icons-material/Stop'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import { useEffect, useState } from 'react'
import { showMessage } from '../../app/messages.ts'
import { openDialog } from '../../app/navigation.ts'
import { readTypedNumber } from '../../app/numbers.ts'
import { tr } from '../../app/texts.ts'
import { MainActionButton } from '../../app/ui/actions.tsx'
import { LayerTitle } from '../../app/ui/Dialogs.tsx'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { useBackGuard } from '../../app/ui/layerContext.tsx'
import { IconAction } from '../../app/ui/Screen.tsx'
import { ValueHolder } from '../../app/valueHolder.ts'
import { currentAntennaHeight } from '../../receiver/link/antennaHeight.ts'
import { commitAntennaHeight } from '../antennaHeights.ts'
import { currentPointCode } from '../nextPoint.ts'
import { SaveProblem } from '../occupation/CollectionActions.tsx'
import { noUsableEpochs, OccupationRun, type OccupationRunState } from '../occupation/occupationRun.ts'
import { readAveragingSettings } from '../occupation/occupationSettings.ts'
import { PointNameFields } from '../occupation/PointNameFields.tsx'
import { PointKeeper } from '../occupation/pointKeeper.ts'
import { giveTick } from '../surveySounds.ts'
import { MeasuredPointCard } from './MeasuredPointCard.tsx'
import { AntennaHeightField, SaveSwitch } from './MeasurePointFields.tsx'
import { MeasuringRing } from './MeasuringRing.tsx'
import {
  type MeasuredPointResult,
  type MeasurePointRequest,
  readSaveChoice,
  takeMeasuredPoint,
} from './measuredPoint.ts'
import { ReceiverConditions } from './ReceiverConditions.tsx'

/** Lets the surveyor measure one position for another screen; undefined when the sheet is closed without one. */
export function openMeasurePointSheet(
  request: MeasurePointRequest,
): Promise<MeasuredPointResult | undefined> {
  return openDialog<MeasuredPointResult>((close) => <MeasurePointSheet request={request} close={close} />)
}

/** One try to measure the point. */
interface Attempt {
  run: OccupationRun
  /**
   * Belongs to this attempt alone, so a save problem shown for one measurement does not carry over
   * to the next.
   */
  keeper: PointKeeper
}

function beginAttempt(): Attempt {
  // The settings are read anew for each attempt, so a change made in between counts from the next
  // one. The callback chooses the closing feedback by whether the solution is usable.
  const run = new OccupationRun(readAveragingSettings(), 'topo', ({ isUsable }) =>
    isUsable ? 'success' : 'warning',
  )
  return { run, keeper: new PointKeeper() }
}

/**
 * Stands in for a run's state before the first attempt, because useValue must be called at each
 * render. Being a constant of the module, it stays the same holder from render to render.
 */
const notBegun = new ValueHolder<OccupationRunState | undefined>(undefined)

function MeasurePointSheet({
  request,
  close,
}: {
  request: MeasurePointRequest
  close: (result?: MeasuredPointResult) => void
}) {
  const t = useText()
  // The code is copied once when the sheet opens; editing it here changes only this state.
  const [naming, setNaming] = useState({ name: request.name ?? '', code: currentPointCode.value })
  const [height, setHeight] = useState(currentAntennaHeight.value.toFixed(3))
  // The initializer is passed as a function, so the choice is read once and not at each render.
  const [isStored, setStored] = useState(() => readSaveChoice(request))
  const [attempt, setAttempt] = useState<Attempt>()
  // The cleanup closes the old run when another attempt replaces it and when the sheet goes away;
  // without it a run would go on after its sheet.
  useEffect(() => () => attempt?.run.close(), [attempt])
  const state = useValue(attempt?.run.state ?? notBegun)
  // False both before the first attempt and after the end of one, so the fields can be edited
  // again once the epochs are in.
  const isRunning = state !== undefined && state.occupation.state !== 'finished'
  const isTyping = useIsKeyboardOpen()
  // A tap beside the sheet is no answer.
  useBackGuard(() => true)

  const epochCount = state?.occupation.epochs.length ?? 0
  // Ticks when the number of epochs changes. The test for 0 keeps it silent when the sheet opens
  // and when a new attempt starts from nothing.
  useEffect(() => {
    if (epochCount > 0) giveTick()
  }, [epochCount])

  const heightM = readTypedNumber(height)
  // Zero is allowed, for an antenna without a pole. The typeof test rejects input that gives no
  // number and narrows heightM for the two functions below.
  const isHeightValid = typeof heightM === 'number' && heightM >= 0

  async function begin(): Promise<void> {
    // The height is settled before the attempt exists: if the user wants to correct it, nothing
    // has begun, and an earlier result stays on the sheet.
    if (!isHeightValid || !(await commitAntennaHeight(heightM))) return
    setAttempt(beginAttempt())
  }

  async function use({ run, keeper }: Attempt): Promise<void> {
    // The field is open again after measuring, so the height may have become invalid since the
    // start.
    if (!isHeightValid) return
    // The height may have been put right after measuring: the result follows it.
    if (heightM !== currentAntennaHeight.value && !(await commitAntennaHeight(heightM))) return
    // Read from the run after the possible question about the height, not from the state of the
    // last render.
    const { result } = run.state.value
    if (!result) {
      showMessage(noUsableEpochs, { kind: 'error' })
      return
    }
    // Without a measured point the sheet stays open with its result, so the user can try again or
    // change the name.
    const measured = await takeMeasuredPoint(request, result, { ...naming, isStored }, keeper)
    if (measured) close(measured)
  }

  // While the keyboard is open the result and the receiver's conditions give way to the fields.
  // The bottom shows the result's actions, Stop during a run, and otherwise Start, also after a
  // run that finished without a result.
  return (
    // Always of one height: the buttons stay where they are.
    <Box sx={{ display: 'flex', flexDirection: 'column', height: 'min(740px, 100dvh - 72px)' }}>
      <Box sx={{ display: 'flex', alignItems: 'center', paddingInline: '20px 8px', pt: 1 }}>
        <LayerTitle sx={{ flex: 1 }}>{t(request.title)}</LayerTitle>
        <IconAction icon={Close} label={tr('Close', 'بستن')} onClick={() => close()} />
      </Box>
      <Box
        sx={{
          flex: 1,
          minHeight: 0,
          overflow: 'auto',
          display: 'flex',
          flexDirection: 'column',
          gap: 1.5,
          px: 2,
          py: 1,
          '& > *': { flexShrink: 0 },
        }}
      >
        <PointNameFields
          nameLabel={tr('Point name', 'نام نقطه')}
          value={naming}
          onChange={setNaming}
          disabled={isRunning}
        />
        <Box sx={{ display: 'grid', gridTemplateColumns: '3fr 2fr', gap: 1.25 }}>
          <AntennaHeightField
            text={height}
            isValid={isHeightValid}
            disabled={isRunning}
            onChange={setHeight}
          />
          <SaveSwitch value={isStored} disabled={isRunning} onChange={setStored} />
        </Box>
        {!isTyping &&
          (state?.result ? (
            <MeasuredPointCard result={state.result} settings={state.occupation.settings} />
          ) : (
            <>
              <ReceiverConditions />
              <MeasuringRing state={isRunning ? state : undefined} />
            </>
          ))}
      </Box>
      <Box sx={{ display: 'grid', gap: 1, p: 2, pt: 1 }}>
        {attempt && <SaveProblem keeper={attempt.keeper} />}
        {attempt && state?.result ? (
          <ResultActions attempt={attempt} onAgain={begin} onUse={() => void use(attempt)} />
        ) : attempt && isRunning ? (
          <MainActionButton label={tr('Stop', 'توقف')} icon={Stop} onClick={() => attempt.run.stop()} />
        ) : (
          <MainActionButton label={tr('Start', 'شروع')} icon={PlayArrow} onClick={begin} />
        )}
      </Box>
    </Box>
  )
}

/**
 * A component of its own because it subscribes to the keeper's state, and a keeper exists only
 * together with an attempt.
 */
function ResultActions({
  attempt,
  onAgain,
  onUse,
}: {
  attempt: Attempt
  onAgain: () => void
  onUse: () => void
}) {
  const t = useText()
  // While the point is being saved, measuring again is blocked; it would replace the attempt whose
  // keeper is still at work.
  const { isSaving } = useValue(attempt.keeper.state)
  return (
    <Box sx={{ display: 'flex', gap: 1.25, '& button': { px: 1, fontSize: 15, whiteSpace: 'nowrap' } }}>
      <Button fullWidth variant="outlined" startIcon={<Refresh />} disabled={isSaving} onClick={onAgain}>
        {t(tr('Measure again', 'اندازه‌گیری دوباره'))}
      </Button>
      <MainActionButton
        label={tr('Use this point', 'استفاده از این نقطه')}
        icon={Check}
        busy={isSaving}
        onClick={onUse}
      />
    </Box>
  )
}

/** No keyboard of a phone is lower than this. */
const KEYBOARD_PX = 150

/** The device's keyboard covers a part of the page. */
function useIsKeyboardOpen(): boolean {
  // Starts as false and changes only with a resize, so a keyboard already open at mounting is not
  // noticed before the next one.
  const [isOpen, setOpen] = useState(false)
  useEffect(() => {
    const viewport = window.visualViewport
    // Compares the layout height with the visible one: 800 - 500 = 300 px counts as a keyboard,
    // while 60 px taken by a browser bar does not. Without a visual viewport the answer stays
    // false.
    const look = () => setOpen(viewport !== null && window.innerHeight - viewport.height > KEYBOARD_PX)
    viewport?.addEventListener('resize', look)
    // Must remove the same function object that was added, else the listener would outlive the
    // component.
    return () => viewport?.removeEventListener('resize', look)
  }, [])
  return isOpen
}

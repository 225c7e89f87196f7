/*
 * Shows the state of tilt survey on the map and switches it. Two values are kept apart: whether
 * the surveyor switched it on, and whether 'tilt_active' is true now; together they give the
 * colour and the label. A click hands toggleTiltSurvey the dialog to open if needed and a signal
 * that is aborted when the button leaves the screen.
 */
import SvgIcon from '@mui/material/SvgIcon'
import { useEffect, useRef } from 'react'
import { type Text, tr } from '../../app/texts.ts'
import { useEverySecond, useValue } from '../../app/ui/hooks.tsx'
import { MapControlButton } from '../../map/MapControlButton.tsx'
import { tiltSurveyEnabled } from '../../receiver/link/linkState.ts'
import { readInsState, receiverReportsTilt, tiltUnavailableReason } from '../../receiver/link/tiltState.ts'
import { useLiveValue } from '../../receiver/link/useLiveValue.tsx'
import { showTiltInitDialog } from './TiltInitDialog.tsx'
import { toggleTiltSurvey } from './tiltSurvey.ts'

/** The map button that switches tilt survey: green while positions are the pole's tip, red while they can't be. */
export function TiltSurveyToggle() {
  const isOffered = useValue(receiverReportsTilt)
  // A component of its own, so that losing the receiver's tilt unmounts it and aborts a switch
  // under way.
  return isOffered ? <TiltButton /> : null
}

function TiltButton() {
  const isOn = useValue(tiltSurveyEnabled)
  const isActive = useLiveValue('tilt_active') === true
  // The label's reason comes from readInsState, a plain read, so it is refreshed by rendering
  // every second.
  useEverySecond()
  const page = useRef(new AbortController())
  useEffect(() => {
    // An aborted controller can't be used again, so each mount makes a new one; Strict Mode mounts
    // twice in development.
    const controller = new AbortController()
    page.current = controller
    return () => controller.abort()
  }, [])
  return (
    <MapControlButton
      label={toggleLabel(isOn, isActive)}
      active={isOn}
      activeColor={isActive ? '#2E7D32' : '#C62828'}
      toggle={false}
      onClick={() => void toggleTiltSurvey(showTiltInitDialog, page.current.signal)}
    >
      <TiltIcon />
    </MapControlButton>
  )
}

function toggleLabel(isOn: boolean, isActive: boolean): Text {
  if (!isOn) return tr('Tilt Survey Off', 'برداشت با شیب خاموش')
  if (isActive) return tr('Tilt Survey On', 'برداشت با شیب روشن')
  return tiltUnavailableReason(readInsState() ?? 'noData')
}

/** A leaning pole with its receiver on top and its tip on the ground, beside the plumb line. */
function TiltIcon() {
  return (
    <SvgIcon aria-hidden>
      <g fill="none" stroke="currentColor" strokeWidth={2} strokeLinecap="round">
        <path d="M8 20 15.6 6.6M3 21h18" />
        <path d="M8 17V4" strokeWidth={1.6} strokeDasharray="0.1 3.1" />
      </g>
      <path d="m12.2 3.2 7 4 1.3-2.3a1.2 1.2 0 0 0-.45-1.6l-4.9-2.8a1.2 1.2 0 0 0-1.65.45z" />
    </SvgIcon>
  )
}

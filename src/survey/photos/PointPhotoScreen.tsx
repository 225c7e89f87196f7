/*
 * Shows the camera with a round shutter button over its picture and closes with the photo as the
 * answer. The button exists only once CameraView has a picture to hand over, so capture has a
 * video element to work on. A failure is logged and shown, and the page stays open for another
 * try.
 */
import PhotoCamera from '@mui/icons-material/PhotoCamera'
import CircularProgress from '@mui/material/CircularProgress'
import IconButton from '@mui/material/IconButton'
import { useState } from 'react'
import { engineDebugLog, errorText } from '../../app/log.ts'
import { showMessage } from '../../app/messages.ts'
import type { ScreenProps } from '../../app/navigation.ts'
import { joinTexts, tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { takePicture } from '../../platform/camera.ts'
import { CameraView } from './CameraView.tsx'

/**
 * Used for the button's size and its place: half of it, 42 px, is taken from the middle to centre
 * it.
 */
const SHUTTER_PX = 84

/** Takes one photo for a point or record and answers it; whoever opened the page files it. */
export default function PointPhotoScreen({ args, close }: ScreenProps<{ name: string }, Blob>) {
  const t = useText()
  const [isBusy, setBusy] = useState(false)

  async function capture(video: HTMLVideoElement): Promise<void> {
    setBusy(true)
    try {
      // The page closes only once the picture is there. The button stays disabled after that, so
      // no second photo can be started while the page goes away.
      close(await takePicture(video))
    } catch (error) {
      engineDebugLog(`point photo: capture failed: ${errorText(error)}`)
      showMessage(tr('The photo could not be taken.', 'عکس گرفته نشد.'), { kind: 'error' })
      // Only a failure frees the button again.
      setBusy(false)
    }
  }

  return (
    <Screen title={joinTexts(tr('Add Photo', 'افزودن عکس'), ' — ', args.name)} fill>
      <CameraView logName="point photo">
        {(video) => (
          <IconButton
            aria-label={t(tr('Take photo', 'گرفتن عکس'))}
            disabled={isBusy}
            onClick={() => void capture(video)}
            sx={{
              position: 'absolute',
              bottom: 'calc(32px + env(safe-area-inset-bottom))',
              left: `calc(50% - ${SHUTTER_PX / 2}px)`,
              width: SHUTTER_PX,
              height: SHUTTER_PX,
              color: '#000',
              bgcolor: '#fff !important',
              border: '4px solid #000',
              outline: '3px solid #fff',
            }}
          >
            {isBusy ? <CircularProgress size={36} /> : <PhotoCamera sx={{ fontSize: 36 }} />}
          </IconButton>
        )}
      </CameraView>
    </Screen>
  )
}

import PhotoCamera from '@mui/icons-material/PhotoCamera'
import Box from '@mui/material/Box'
import CircularProgress from '@mui/material/CircularProgress'
import IconButton from '@mui/material/IconButton'
import Typography from '@mui/material/Typography'
import { useEffect, useRef, useState } from 'react'
import { engineDebugLog, errorText } from '../../app/log.ts'
import { showMessage } from '../../app/messages.ts'
import type { ScreenProps } from '../../app/navigation.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { closeCamera, openCamera, takePicture } from '../../platform/camera.ts'

const SHUTTER_PX = 84

/** By the names that browsers give their errors. */
const cameraProblems: Partial<Record<string, Text>> = {
  NotAllowedError: tr(
    'allow it in the site settings of the browser.',
    'آن را در تنظیمات سایت مرورگر مجاز کنید.',
  ),
  NotFoundError: tr('this device has none.', 'این دستگاه دوربین ندارد.'),
  NotReadableError: tr('another program is using it.', 'برنامه دیگری از آن استفاده می‌کند.'),
}

/** Takes one photo for a point or record and answers it; whoever opened the page files it. */
export default function PointPhotoScreen({ args, close }: ScreenProps<{ name: string }, Blob>) {
  const t = useText()
  const video = useRef<HTMLVideoElement>(null)
  const [problem, setProblem] = useState<Text>()
  const [isReady, setReady] = useState(false)
  const [isBusy, setBusy] = useState(false)

  useEffect(() => {
    let isClosed = false
    let camera: MediaStream | undefined
    openCamera().then(
      (opened) => {
        camera = opened
        // The page may have been left while the user was asked for the camera.
        if (isClosed) closeCamera(opened)
        else if (video.current) video.current.srcObject = opened
      },
      (error: unknown) => {
        engineDebugLog(`point photo: camera start failed: ${errorText(error)}`)
        setProblem(cameraProblems[(error as Error).name] ?? errorText(error))
      },
    )
    return () => {
      isClosed = true
      if (camera) closeCamera(camera)
    }
  }, [])

  async function capture(): Promise<void> {
    if (!video.current) return
    setBusy(true)
    try {
      close(await takePicture(video.current))
    } catch (error) {
      engineDebugLog(`point photo: capture failed: ${errorText(error)}`)
      showMessage(tr('The photo could not be taken.', 'عکس گرفته نشد.'), { kind: 'error' })
      setBusy(false)
    }
  }

  return (
    <Screen title={joinTexts(tr('Add Photo', 'افزودن عکس'), ' — ', args.name)} fill>
      <Box sx={{ flex: 1, minHeight: 0, position: 'relative', display: 'grid', bgcolor: '#000' }}>
        {problem === undefined ? (
          <>
            <Box
              component="video"
              ref={video}
              autoPlay
              playsInline
              muted
              onLoadedData={() => setReady(true)}
              sx={{ position: 'absolute', inset: 0, width: '100%', height: '100%', objectFit: 'contain' }}
            />
            {isReady ? (
              <IconButton
                aria-label={t(tr('Take photo', 'گرفتن عکس'))}
                disabled={isBusy}
                onClick={() => void capture()}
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
            ) : (
              <CircularProgress
                aria-label={t(tr('Starting the camera', 'در حال راه‌اندازی دوربین'))}
                sx={{ placeSelf: 'center', color: '#fff' }}
              />
            )}
          </>
        ) : (
          <Typography role="alert" sx={{ placeSelf: 'center', m: 3, color: '#fff', textAlign: 'center' }}>
            {t(joinTexts(tr('Camera unavailable: ', 'دوربین در دسترس نیست: '), problem))}
          </Typography>
        )}
      </Box>
    </Screen>
  )
}

/*
 * Opens the camera on mounting, shows its live picture and closes it on unmounting. The effect
 * hands the stream to the video element, whose first loaded data replaces the spinner with the
 * children. They are given the element itself, so that they can take a picture from it. If the
 * start fails, the reason takes the place of both the video and the children.
 */
import Box from '@mui/material/Box'
import CircularProgress from '@mui/material/CircularProgress'
import Typography from '@mui/material/Typography'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { engineDebugLog, errorText } from '../../app/log.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { closeCamera, openCamera } from '../../platform/camera.ts'

/** By the names that browsers give their errors. */
const cameraProblems: Partial<Record<string, Text>> = {
  NotAllowedError: tr(
    'allow it in the site settings of the browser.',
    'آن را در تنظیمات سایت مرورگر مجاز کنید.',
  ),
  NotFoundError: tr('this device has none.', 'این دستگاه دوربین ندارد.'),
  NotReadableError: tr('another program is using it.', 'برنامه دیگری از آن استفاده می‌کند.'),
}

/** What the camera sees, over the whole screen, or why it can't; `children` gets the picture once there is one. */
export function CameraView({
  logName,
  children,
}: {
  /** For whom it is, in the log. */
  logName: string
  children: (video: HTMLVideoElement) => ReactNode
}) {
  const t = useText()
  const video = useRef<HTMLVideoElement>(null)
  const [problem, setProblem] = useState<Text>()
  // Held as state besides the ref, because a change of a ref renders nothing and the children
  // would not appear.
  const [shown, setShown] = useState<HTMLVideoElement>()

  useEffect(() => {
    // The cleanup can run before the camera has opened. It then has no stream to close, and this
    // flag makes the late one be closed on arrival.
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
        engineDebugLog(`${logName}: camera start failed: ${errorText(error)}`)
        // A NotFoundError, for example, reads "this device has none."; a name without an entry
        // shows the error's own text.
        setProblem(cameraProblems[(error as Error).name] ?? errorText(error))
      },
    )
    // Runs on unmounting and also when logName changes, in which case the effect opens the camera
    // again.
    return () => {
      isClosed = true
      if (camera) closeCamera(camera)
    }
  }, [logName])

  return (
    <Box sx={{ flex: 1, minHeight: 0, position: 'relative', display: 'grid', bgcolor: '#000' }}>
      {problem === undefined ? (
        <>
          <Box
            component="video"
            ref={video}
            autoPlay
            playsInline
            muted
            onLoadedData={() => setShown(video.current ?? undefined)}
            sx={{ position: 'absolute', inset: 0, width: '100%', height: '100%', objectFit: 'contain' }}
          />
          {shown ? (
            children(shown)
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
  )
}

/*
 * Searches the live camera picture for a code and closes the screen with the text of the first one
 * found. A timer takes a still from the video, `pixelsOf` shrinks it and a `CodeReader` searches
 * it in its worker, one still at a time. Timer and worker belong to one video element and end
 * together when it changes or the view goes.
 */
import Box from '@mui/material/Box'
import { useEffect, useRef } from 'react'
import { engineDebugLog, errorText } from '../../app/log.ts'
import type { ScreenProps } from '../../app/navigation.ts'
import { tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { CameraView } from '../../survey/photos/CameraView.tsx'
import { scanCodeLabel } from './askCode.ts'
import { CodeReader, pixelsOf } from './codeReader.ts'

/** Between two pictures that are searched. */
const PAUSE_MS = 250
/**
 * A 1920 by 1080 still is searched at 1280 by 720; a smaller one keeps its size.
 */
const LONGEST_PX = 1280

/** Reads the first code that the camera sees and answers its content. */
export default function CodeScanScreen({ close }: ScreenProps<void, string>) {
  return (
    <Screen title={scanCodeLabel} fill>
      <CameraView logName="QR scan">{(video) => <CodeFinder video={video} onFound={close} />}</CameraView>
    </Screen>
  )
}

/** A frame that helps to aim; the whole picture is searched. */
function CodeFinder({ video, onFound }: { video: HTMLVideoElement; onFound: (text: string) => void }) {
  const t = useText()
  // The effect depends on the video alone, so this ref brings it the newest `onFound` without
  // starting another worker and timer.
  const found = useRef(onFound)
  found.current = onFound

  useEffect(() => {
    const reader = new CodeReader()
    let isReading = false
    const timer = setInterval(async () => {
      // The reader has one answer handler, which a second `read` would replace, so ticks during a
      // read are skipped. The width is 0 until the video's size is known.
      if (isReading || video.videoWidth === 0) return
      isReading = true
      try {
        const size = { width: video.videoWidth, height: video.videoHeight }
        const text = await reader.read(pixelsOf(video, size, LONGEST_PX))
        if (text !== undefined) {
          clearInterval(timer)
          found.current(text)
        }
      } catch (error) {
        // A failed still ends nothing: the next tick tries a new one.
        engineDebugLog(`QR scan: decode error: ${errorText(error)}`)
      }
      isReading = false
    }, PAUSE_MS)
    return () => {
      clearInterval(timer)
      reader.close()
    }
  }, [video])

  return (
    <Box sx={{ position: 'absolute', inset: 0, display: 'grid', placeContent: 'center', gap: 2 }}>
      <Box
        aria-hidden
        sx={{
          width: 260,
          height: 260,
          borderRadius: '24px',
          border: '4px solid #fff',
          boxShadow: '0 0 0 2px #000, 0 0 0 2000px rgba(0, 0, 0, 0.35)',
        }}
      />
      <Box
        role="status"
        sx={{ color: '#fff', textAlign: 'center', fontWeight: 600, textShadow: '0 0 4px #000' }}
      >
        {t(tr('Point the camera at the QR code', 'دوربین را به سمت کد QR بگیرید'))}
      </Box>
    </Box>
  )
}

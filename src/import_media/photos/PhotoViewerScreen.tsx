/*
 * Shows photos one at a time in a lightbox, with a header and a details sheet lying over it. The
 * list and the index are state of this screen, so a deletion can shorten the list here while the
 * caller learns of it through a callback. Paging in the lightbox reports a new index, which picks
 * the photo for the title, the actions and the sheet. Taps are told apart by a timer: one toggles
 * the bars, two change the zoom.
 */
import DeleteOutlined from '@mui/icons-material/DeleteOutlined'
import Share from '@mui/icons-material/Share'
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import { type MouseEvent, useRef, useState } from 'react'
import Lightbox, { type GenericSlide, type RenderSlideProps, type ZoomRef } from 'yet-another-react-lightbox'
import Inline from 'yet-another-react-lightbox/plugins/inline'
import Zoom from 'yet-another-react-lightbox/plugins/zoom'
import 'yet-another-react-lightbox/styles.css'
import { showConfirmDialog } from '../../app/dialogs.ts'
import { failureReason } from '../../app/failureReason.ts'
import { engineDebugLog, errorText } from '../../app/log.ts'
import { showMessage } from '../../app/messages.ts'
import { tr } from '../../app/texts.ts'
import { BackButton, IconAction } from '../../app/ui/Screen.tsx'
import { callEngine } from '../../platform/engine.ts'
import { dataFileAddress } from '../../platform/fileExchange.ts'
import { type ProjectPhoto, projectPhotoDisplayName } from '../../project/photos.ts'
import { PhotoDetailsSheet } from './PhotoDetailsSheet.tsx'
import { BrokenPhoto } from './ProjectPhotoTile.tsx'
import { sharePhotos } from './sharePhotos.ts'

interface PhotoSlide extends GenericSlide {
  type: 'photo'
  photo: ProjectPhoto
}

/**
 * Adds the slide type to those the library knows. Without it the slides would not pass the type
 * check, and testing the type in PhotoPage would not lead to the photo.
 */
declare module 'yet-another-react-lightbox' {
  interface SlideTypes {
    photo: PhotoSlide
  }
}

/**
 * The list must hold at least one photo and start must be a valid index in it, since the first
 * render already reads the photo there.
 */
export interface PhotoViewerArgs {
  projectName: string
  photos: readonly ProjectPhoto[]
  start: number
  /** Called after each photo that was deleted here. */
  onDelete: () => void
}

/**
 * How long a first tap waits for a second, and so also the delay before a single tap takes effect.
 */
const DOUBLE_TAP_MS = 300
const DOUBLE_TAP_ZOOM = 2.5

/** Photos one at a time on a dark ground, with what is known of the point that each shows. */
export default function PhotoDetailView({ args, close }: { args: PhotoViewerArgs; close: () => void }) {
  const { projectName, onDelete } = args
  // The arguments only give the first value; from then on this list changes through deletions made
  // here.
  const [photos, setPhotos] = useState(args.photos)
  const [index, setIndex] = useState(args.start)
  const [isChromeVisible, setChromeVisible] = useState(true)
  const zoom = useRef<ZoomRef>(null)
  // The timer is set while a first tap waits for a second. The coordinates are those of the last
  // press.
  const tap = useRef<{ timer?: ReturnType<typeof setTimeout>; x: number; y: number }>({ x: 0, y: 0 })
  const photo = photos[index]
  const name = projectPhotoDisplayName(photo)

  /** One tap hides or shows the bars, two look closer. */
  function onClick({ clientX, clientY, currentTarget }: MouseEvent<HTMLElement>): void {
    // The click is compared with its press: more than 10 px apart it was a swipe or a pan. A press
    // at (100, 100) released at (106, 108) is exactly 10 away and still a tap.
    if (Math.hypot(clientX - tap.current.x, clientY - tap.current.y) > 10) return
    if (tap.current.timer) {
      // The second tap cancels the waiting toggle, so the bars stay as they are during a zoom.
      clearTimeout(tap.current.timer)
      tap.current.timer = undefined
      const { left, top, width, height } = currentTarget.getBoundingClientRect()
      // The small margin lets a zoom that is barely above 1 count as none: at 1.03 a double tap
      // zooms in, at 1.2 it goes back to 1.
      const isCloser = (zoom.current?.zoom ?? 1) > 1.05
      // Offsets are measured from the centre of the area, so the zoom aims at the tapped spot: a
      // tap 300 px from the left in a width of 400 gives dx 100.
      const [dx, dy] = [clientX - left - width / 2, clientY - top - height / 2]
      zoom.current?.changeZoom(isCloser ? 1 : DOUBLE_TAP_ZOOM, false, dx, dy)
      return
    }
    tap.current.timer = setTimeout(() => {
      // Cleared as the wait ends, so that the next tap counts as a first one again.
      tap.current.timer = undefined
      setChromeVisible((isVisible) => !isVisible)
    }, DOUBLE_TAP_MS)
  }

  async function deleteCurrentPhoto(): Promise<void> {
    const { fileName, path } = photo
    const isSure = await showConfirmDialog({
      title: tr('Delete photo?', 'حذف تصویر؟'),
      text: tr(
        `"${fileName}" will be permanently removed from the project's photo folder. The point itself is not affected.`,
        `«\u2066${fileName}\u2069» برای همیشه از پوشهٔ تصاویر پروژه حذف می‌شود. خود نقطه تغییری نمی‌کند.`,
      ),
      confirm: tr('Delete', 'حذف'),
      danger: true,
    })
    if (!isSure) return
    try {
      await callEngine('files', 'remove', { path })
    } catch (error) {
      engineDebugLog(`media viewer: delete failed: ${errorText(error)}`)
      const reason = failureReason(error)
      showMessage(tr(`Could not delete the photo: ${reason}`, `حذف تصویر ممکن نشد: ${reason}`), {
        kind: 'error',
      })
      // After a failure the photo stays in the list and the caller is not told of a deletion.
      return
    }
    // Called before the screen may close, so the caller also hears of the last photo.
    onDelete()
    const left = photos.filter((other) => other !== photo)
    // Leaves before an empty list reaches the state, because the next render would find no photo
    // to name.
    if (left.length === 0) return close()
    setPhotos(left)
    // Deleting the last of 5 moves the index from 4 to 3. Elsewhere it stays, and the next photo
    // takes the place.
    setIndex(Math.min(index, left.length - 1))
  }

  return (
    <Box sx={{ position: 'relative', flex: 1, overflow: 'hidden', color: '#fff', bgcolor: '#000' }}>
      <Lightbox
        slides={photos.map((shown): PhotoSlide => ({ type: 'photo', photo: shown }))}
        index={index}
        plugins={[Inline, Zoom]}
        inline={{
          style: { position: 'absolute', inset: 0 },
          // Taken in the capture phase, ahead of handlers on the elements inside. The object is
          // changed in place, so a timer that is waiting for the second tap is not lost.
          onPointerDownCapture: ({ clientX, clientY }) =>
            Object.assign(tap.current, { x: clientX, y: clientY }),
          onClick,
        }}
        carousel={{ finite: true, padding: 0, spacing: 28, preload: 1 }}
        // Double taps are counted here: the second one leads back, wherever the zoom stands.
        zoom={{
          ref: zoom,
          supports: ['photo'],
          maxZoom: 6,
          doubleTapDelay: 0,
          doubleClickDelay: 0,
          pinchZoomV4: true,
        }}
        toolbar={{ buttons: [] }}
        render={{ slide: PhotoPage, buttonPrev: () => null, buttonNext: () => null, buttonZoom: () => null }}
        on={{ view: (shown) => setIndex(shown.index) }}
      />
      <Box
        component="header"
        inert={!isChromeVisible}
        sx={{
          position: 'absolute',
          inset: '0 0 auto',
          display: 'flex',
          alignItems: 'center',
          gap: 0.5,
          px: 0.5,
          pt: 'calc(env(safe-area-inset-top) + 8px)',
          pb: 3,
          pointerEvents: 'none',
          '& > button': { pointerEvents: 'auto' },
          background: 'linear-gradient(rgba(0, 0, 0, 0.8), transparent)',
          transition: 'opacity 180ms',
        }}
        style={{ opacity: isChromeVisible ? 1 : 0 }}
      >
        <BackButton />
        <Box sx={{ flex: 1, minWidth: 0 }}>
          <Typography component="h1" noWrap sx={{ fontWeight: 700 }}>
            <bdi>{name}</bdi>
          </Typography>
          <Typography variant="body2" dir="ltr" sx={{ textAlign: 'start', width: 'fit-content' }}>
            {index + 1} / {photos.length}
          </Typography>
        </Box>
        <IconAction
          icon={Share}
          label={tr('Share', 'اشتراک‌گذاری')}
          onClick={() => void sharePhotos([photo], name)}
        />
        <IconAction
          icon={DeleteOutlined}
          label={tr('Delete', 'حذف')}
          onClick={() => void deleteCurrentPhoto()}
        />
      </Box>
      <PhotoDetailsSheet projectName={projectName} photo={photo} isHidden={!isChromeVisible} />
    </Box>
  )
}

/**
 * The key ties the broken state to one file: another path mounts a new image that starts unbroken.
 * Slides of the library's other types draw nothing.
 */
function PhotoPage({ slide }: RenderSlideProps) {
  return slide.type === 'photo' ? <WholePhoto key={slide.photo.path} photo={slide.photo} /> : null
}

function WholePhoto({ photo }: { photo: ProjectPhoto }) {
  // Set once the image fails to load, and kept until the component is mounted anew, so there is no
  // second try meanwhile.
  const [isBroken, setBroken] = useState(false)
  if (isBroken) return <BrokenPhoto />
  return (
    <img
      src={dataFileAddress(photo.path)}
      alt={projectPhotoDisplayName(photo)}
      draggable={false}
      decoding="async"
      onError={() => setBroken(true)}
      style={{ width: '100%', height: '100%', objectFit: 'contain' }}
    />
  )
}

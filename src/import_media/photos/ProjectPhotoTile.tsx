import BrokenImageOutlined from '@mui/icons-material/BrokenImageOutlined'
import CheckCircle from '@mui/icons-material/CheckCircle'
import LinkOff from '@mui/icons-material/LinkOff'
import RadioButtonUnchecked from '@mui/icons-material/RadioButtonUnchecked'
import type { SxProps } from '@mui/material/styles'
import { type RefObject, useEffect, useRef, useState } from 'react'
import { joinTexts, tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { dataFileAddress } from '../../platform/fileExchange.ts'
import { fixStatusColor, type ProjectPhoto, projectPhotoDisplayName } from '../../project/photos.ts'
import { presentThumbnailAddress, requestThumbnailAddress } from '../../project/photoThumbnails.ts'

const LONG_PRESS_MS = 500
/** A tile that is scrolled past needs no picture. */
const SETTLED_MS = 150

/** One photo of a gallery: a tap opens it, a long press selects it. */
export function ProjectPhotoTile({
  projectName,
  photo,
  selected,
  selecting,
  onClick,
  onLongPress,
}: {
  projectName: string
  photo: ProjectPhoto
  selected: boolean
  /** At least one photo of the gallery is selected. */
  selecting: boolean
  onClick: () => void
  onLongPress: () => void
}) {
  const t = useText()
  const [isBroken, setBroken] = useState(false)
  const tile = useRef<HTMLButtonElement>(null)
  const address = useThumbnail(projectName, photo, tile)
  /** No small copy could be made. Of a cut-off photo only a part is drawn, or nothing: the sign behind it shows. */
  const mayBeCutOff = address === dataFileAddress(photo.path)
  const press = useRef<{ timer?: ReturnType<typeof setTimeout>; wasLong: boolean }>({ wasLong: false })
  const name = projectPhotoDisplayName(photo)
  const solution = photo.point?.stat ?? ''

  function startPress(): void {
    clearTimeout(press.current.timer)
    press.current = {
      wasLong: false,
      timer: setTimeout(() => {
        press.current.wasLong = true
        onLongPress()
      }, LONG_PRESS_MS),
    }
  }
  const endPress = () => clearTimeout(press.current.timer)

  return (
    <button
      ref={tile}
      type="button"
      className="photo-tile"
      aria-label={t(joinTexts(tr('Photo ', 'عکس '), name))}
      aria-pressed={selecting ? selected : undefined}
      onPointerDown={startPress}
      onPointerUp={endPress}
      onPointerLeave={endPress}
      onPointerCancel={endPress}
      onContextMenu={(event) => event.preventDefault()}
      onClick={() => {
        // The click that ends a long press has had its effect.
        if (!press.current.wasLong) onClick()
        press.current.wasLong = false
      }}
    >
      {(isBroken || mayBeCutOff) && <BrokenImageOutlined className="broken" />}
      {!isBroken && address !== undefined && (
        <img src={address} alt="" decoding="async" draggable={false} onError={() => setBroken(true)} />
      )}
      <span className="caption">
        <bdi>{name}</bdi>
        {solution !== '' && <i style={{ background: fixStatusColor(solution) }} />}
      </span>
      {!photo.point && <LinkOff className="unlinked" />}
      {selecting && (selected ? <CheckCircle className="mark" /> : <RadioButtonUnchecked className="mark" />)}
    </button>
  )
}

/** For the list around the tiles: styles of their own would cost each tile several milliseconds on a slow phone. */
export const photoTileStyles: SxProps = {
  '.photo-tile': {
    position: 'relative',
    width: '100%',
    aspectRatio: '1',
    p: 0,
    overflow: 'hidden',
    borderRadius: '14px',
    border: `0 solid ${colors.primary}`,
    bgcolor: colors.surfaceHighest,
    color: '#fff',
    font: 'inherit',
    cursor: 'pointer',
    transition: 'border-width 140ms',
    touchAction: 'manipulation',
    '&[aria-pressed=true]': { borderWidth: 4 },
    img: { position: 'relative', width: '100%', height: '100%', objectFit: 'cover' },
    svg: { position: 'absolute', borderRadius: '50%', bgcolor: 'rgba(0, 0, 0, 0.35)' },
    '.broken': { inset: 0, m: 'auto', fontSize: 28, color: colors.muted, bgcolor: 'transparent' },
    '.unlinked': { top: 4, left: 4, p: '2px', fontSize: 18 },
    '.mark': { top: 4, right: 4, fontSize: 22 },
    '&[aria-pressed=true] .mark': { color: 'primary.main', bgcolor: '#fff' },
    '.caption': {
      position: 'absolute',
      inset: 'auto 0 0',
      display: 'flex',
      alignItems: 'center',
      gap: '4px',
      px: 1,
      pt: 2,
      pb: 0.75,
      fontSize: 11.5,
      fontWeight: 700,
      background: 'linear-gradient(transparent, rgba(0, 0, 0, 0.7))',
      bdi: { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
      i: { flex: 'none', width: 7, height: 7, borderRadius: '50%' },
    },
  },
}

/** A copy that is missing is made once the tile is in view; there is no address meanwhile. */
function useThumbnail(
  projectName: string,
  photo: ProjectPhoto,
  tile: RefObject<HTMLElement | null>,
): string | undefined {
  const present = presentThumbnailAddress(projectName, photo)
  const [made, setMade] = useState<string>()
  const isMissing = present === undefined
  useEffect(() => {
    if (!isMissing || !tile.current) return
    let timer: ReturnType<typeof setTimeout> | undefined
    let request: AbortController | undefined
    const stop = () => {
      clearTimeout(timer)
      request?.abort()
    }
    const observer = new IntersectionObserver(([{ isIntersecting }]) => {
      stop()
      if (!isIntersecting) return
      timer = setTimeout(() => {
        request = new AbortController()
        void requestThumbnailAddress(projectName, photo, request.signal).then(setMade)
      }, SETTLED_MS)
    })
    observer.observe(tile.current)
    return () => {
      observer.disconnect()
      stop()
    }
  }, [isMissing, projectName, photo, tile])
  return present ?? made
}

/** Stands in a viewer in place of a photo that cannot be drawn. */
export function BrokenPhoto() {
  const t = useText()
  return (
    <BrokenImageOutlined
      titleAccess={t(tr('This photo cannot be shown', 'این عکس قابل نمایش نیست'))}
      sx={{ fontSize: 64, color: '#fff', opacity: 0.38 }}
    />
  )
}

import BrokenImageOutlined from '@mui/icons-material/BrokenImageOutlined'
import CheckCircle from '@mui/icons-material/CheckCircle'
import LinkOff from '@mui/icons-material/LinkOff'
import RadioButtonUnchecked from '@mui/icons-material/RadioButtonUnchecked'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import { type RefObject, useEffect, useRef, useState } from 'react'
import { joinTexts, tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { fixStatusColor, type ProjectPhoto, projectPhotoDisplayName } from '../../project/photos.ts'
import { presentThumbnailAddress, requestThumbnailAddress } from '../../project/photoThumbnails.ts'

const LONG_PRESS_MS = 500

/** One photo of a gallery: a tap opens it, a long press selects it. */
export function ProjectPhotoTile({
  projectName,
  photo,
  selected,
  selecting,
  compact,
  onClick,
  onLongPress,
}: {
  projectName: string
  photo: ProjectPhoto
  selected: boolean
  /** At least one photo of the gallery is selected. */
  selecting: boolean
  /** The gallery shows its denser grid. */
  compact: boolean
  onClick: () => void
  onLongPress: () => void
}) {
  const t = useText()
  const [isBroken, setBroken] = useState(false)
  const tile = useRef<HTMLButtonElement>(null)
  const address = useThumbnail(projectName, photo, tile)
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
    <ButtonBase
      ref={tile}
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
      sx={{
        position: 'relative',
        width: '100%',
        aspectRatio: '1',
        overflow: 'hidden',
        borderRadius: '14px',
        bgcolor: colors.surfaceHighest,
        border: `${selected ? 4 : 0}px solid ${colors.primary}`,
        transition: 'border-width 140ms',
        touchAction: 'manipulation',
      }}
    >
      {isBroken ? (
        <BrokenImageOutlined sx={{ fontSize: 28, color: colors.muted }} />
      ) : address === undefined ? null : (
        <Box
          component="img"
          src={address}
          alt=""
          decoding="async"
          draggable={false}
          onError={() => setBroken(true)}
          sx={{ width: '100%', height: '100%', objectFit: 'cover', borderRadius: selected ? '10px' : 0 }}
        />
      )}
      <Box
        sx={{
          position: 'absolute',
          inset: 'auto 0 0',
          display: 'flex',
          alignItems: 'center',
          gap: '4px',
          px: 1,
          pt: 2,
          pb: 0.75,
          color: '#fff',
          fontWeight: 700,
          fontSize: compact ? 10 : 11.5,
          background: 'linear-gradient(transparent, rgba(0, 0, 0, 0.7))',
        }}
      >
        <Box component="bdi" sx={{ overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' }}>
          {name}
        </Box>
        {solution !== '' && (
          <Box
            sx={{
              flex: 'none',
              width: 7,
              height: 7,
              borderRadius: '50%',
              bgcolor: fixStatusColor(solution),
            }}
          />
        )}
      </Box>
      {!photo.point && <LinkOff sx={{ ...corner(5), left: 5, fontSize: 14, color: '#fff', opacity: 0.7 }} />}
      {selecting &&
        (selected ? (
          <CheckCircle sx={{ ...corner(4), right: 4, fontSize: 20, color: 'primary.main' }} />
        ) : (
          <RadioButtonUnchecked sx={{ ...corner(4), right: 4, fontSize: 20, color: '#fff' }} />
        ))}
    </ButtonBase>
  )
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
    let request: AbortController | undefined
    const observer = new IntersectionObserver(([{ isIntersecting }]) => {
      request?.abort()
      if (!isIntersecting) return
      request = new AbortController()
      void requestThumbnailAddress(projectName, photo, request.signal).then(setMade)
    })
    observer.observe(tile.current)
    return () => {
      observer.disconnect()
      request?.abort()
    }
  }, [isMissing, projectName, photo, tile])
  return present ?? made
}

const corner = (top: number) => ({
  position: 'absolute',
  top,
  filter: 'drop-shadow(0 0 4px rgba(0, 0, 0, 0.6))',
})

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

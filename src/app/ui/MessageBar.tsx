import CheckCircle from '@mui/icons-material/CheckCircle'
import ErrorOutline from '@mui/icons-material/ErrorOutlined'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import { useEffect, useRef } from 'react'
import { hideMessage, shownMessage } from '../messages.ts'
import { layers } from '../navigation.ts'
import { useText, useValue } from './hooks.tsx'
import { colors } from './theme.tsx'

/** Moves messages at the top below what the screen has there, as long as it is shown. */
export function useMessageShift(shiftPx: number): void {
  useEffect(() => {
    const { style } = document.documentElement
    const before = style.getPropertyValue('--message-shift')
    style.setProperty('--message-shift', `${shiftPx}px`)
    return () => style.setProperty('--message-shift', before)
  }, [shiftPx])
}

/** Shows the current message above everything else, and reads it out. */
export function MessageBar() {
  const t = useText()
  const message = useValue(shownMessage)
  const layerCount = useValue(layers).length
  const countBefore = useRef(layerCount)
  useEffect(() => {
    // A dialog that opens now would lie half under it.
    if (layerCount > countBefore.current && shownMessage.value?.atTop) hideMessage()
    countBefore.current = layerCount
  }, [layerCount])
  return (
    <Box
      aria-live="polite"
      // Beside the column of map buttons, which stands on the left in both languages.
      style={message?.atTop ? { left: 76, bottom: 'auto' } : undefined}
      sx={{
        position: 'fixed',
        zIndex: 5000,
        insetInline: 12,
        top: message?.atTop ? 'calc(76px + var(--message-shift, 0px) + env(safe-area-inset-top))' : undefined,
        bottom: 'calc(84px + env(safe-area-inset-bottom))',
        // A phone held across has no room between the top and the buttons at the foot.
        '@media (max-height: 500px)': message?.atTop ? { top: 8 } : undefined,
        display: 'flex',
        justifyContent: 'center',
        pointerEvents: 'none',
      }}
    >
      {message && (
        <Box
          key={message.id}
          onClick={() => hideMessage(message.id)}
          sx={{
            pointerEvents: message.atTop ? 'none' : 'auto',
            maxWidth: 560,
            display: 'flex',
            flexWrap: 'wrap',
            alignItems: 'center',
            columnGap: 1.25,
            px: 2,
            py: 1.25,
            borderRadius: '14px',
            color: '#fff',
            bgcolor: message.kind === 'error' ? '#8C1D17' : colors.ink,
            boxShadow: '0 4px 14px rgba(0,0,0,0.35)',
            animation: 'orvane-message 160ms ease-out',
            '@keyframes orvane-message': { from: { opacity: 0, translate: '0 12px' } },
          }}
        >
          {message.kind === 'success' && <CheckCircle aria-hidden sx={{ color: '#7FE09A' }} />}
          {message.kind === 'error' && <ErrorOutline aria-hidden />}
          <Box sx={{ flex: 1, whiteSpace: 'pre-line', overflowWrap: 'anywhere' }}>{t(message.text)}</Box>
          {message.action && (
            <Button size="small" sx={{ color: '#9BD4F5', minHeight: 44 }} onClick={message.action.run}>
              {t(message.action.label)}
            </Button>
          )}
          {message.details && (
            <Box
              dir="ltr"
              sx={{
                flexBasis: '100%',
                mt: 0.5,
                fontSize: '0.78rem',
                lineHeight: 1.35,
                whiteSpace: 'pre-wrap',
                '@media (max-height: 500px)': { columns: 2 },
              }}
            >
              {message.details}
            </Box>
          )}
        </Box>
      )}
    </Box>
  )
}

import Box from '@mui/material/Box'
import { useValue } from '../../app/ui/hooks.tsx'
import { receiverLinkState } from '../../receiver/link/linkState.ts'
import { CONNECT_BUTTON_PX } from '../home/ConnectButton.tsx'
import { HomeMenuTile, titleSize } from './HomeMenuTile.tsx'
import type { HomeMenuEntry } from './menuEntry.ts'

/** The tiles of a menu in three columns; it scrolls with its page. */
export function HomeMenuGrid({ entries }: { entries: readonly HomeMenuEntry[] }) {
  const isConnected = useValue(receiverLinkState) === 'Connected'
  return (
    <Box
      sx={{
        display: 'grid',
        gridTemplateColumns: 'repeat(3, minmax(0, 1fr))',
        gap: '12px',
        p: '16px',
        // The last tiles can be scrolled out from under the connect button.
        pb: isConnected ? '16px' : `${CONNECT_BUTTON_PX + 16}px`,
        maxWidth: 600,
        mx: 'auto',
        '& > *': { aspectRatio: '0.85' },
      }}
    >
      {entries.map((entry) => (
        <HomeMenuTile key={entry.image} entry={entry} sizes={{ image: '62%', title: titleSize }} />
      ))}
    </Box>
  )
}

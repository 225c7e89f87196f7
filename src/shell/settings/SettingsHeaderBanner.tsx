import type { SvgIconComponent } from '@mui/icons-material'
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import type { Text } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { colors } from '../../app/ui/theme.tsx'

/** Says at the top of a settings screen what it is about. */
export function SettingsHeaderBanner({
  icon: Icon,
  title,
  subtitle,
}: {
  icon: SvgIconComponent
  title: Text
  subtitle: Text
}) {
  const t = useText()
  return (
    <Box
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 1.75,
        p: 2,
        borderRadius: '24px',
        color: '#fff',
        backgroundImage: `linear-gradient(135deg, ${colors.primary}, ${colors.onPrimaryContainer})`,
      }}
    >
      <Box
        aria-hidden
        sx={{
          flex: 'none',
          width: 48,
          height: 48,
          display: 'grid',
          placeItems: 'center',
          borderRadius: '14px',
          bgcolor: 'rgba(255,255,255,0.16)',
        }}
      >
        <Icon sx={{ fontSize: 26 }} />
      </Box>
      <div>
        <Typography variant="h6" component="h2">
          {t(title)}
        </Typography>
        <Typography variant="body2">{t(subtitle)}</Typography>
      </div>
    </Box>
  )
}

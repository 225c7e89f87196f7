/*
 * Draws the coloured banner that heads a settings screen: an icon badge beside a title and a line
 * of explanation, in white on a gradient of two theme colours. Both texts are resolved by useText
 * while rendering.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import type { Text } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { SettingsIconBadge } from '../../app/ui/rows.tsx'
import { colors } from '../../app/ui/theme.tsx'

/** Says at the top of a settings screen what it is about. */
export function SettingsHeaderBanner({
  icon,
  title,
  subtitle,
}: {
  /**
   * The icon's component, not a finished element, so that SettingsIconBadge can be given size and
   * colour separately.
   */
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
      <SettingsIconBadge icon={icon} size={48} color="#fff" background="rgba(255, 255, 255, 0.16)" />
      <div>
        <Typography variant="h6" component="h2">
          {t(title)}
        </Typography>
        <Typography variant="body2">{t(subtitle)}</Typography>
      </div>
    </Box>
  )
}

/*
 * Shows a title and one centred text, both taken from the screen arguments. The title goes to
 * Screen as it is, the text is translated here, and its line breaks are kept.
 */
import Typography from '@mui/material/Typography'
import type { ScreenProps } from '../app/navigation.ts'
import type { Text } from '../app/texts.ts'
import { useText } from '../app/ui/hooks.tsx'
import { Screen } from '../app/ui/Screen.tsx'

/** Stands in for a screen that does not exist yet. */
export default function ComingSoonScreen({ args }: ScreenProps<{ title: Text; text: Text }>) {
  const t = useText()
  return (
    <Screen title={args.title}>
      <Typography
        variant="h6"
        component="p"
        sx={{ m: 'auto', textAlign: 'center', whiteSpace: 'pre-line', color: 'text.secondary' }}
      >
        {t(args.text)}
      </Typography>
    </Screen>
  )
}

/*
 * Shows a page with a single row, which opens the building blocks and does not wait for a result.
 */
import { openScreen } from '../app/navigation.ts'
import { tr } from '../app/texts.ts'
import { ValueRow } from '../app/ui/rows.tsx'
import { Screen } from '../app/ui/Screen.tsx'

export default function HomeScreen() {
  return (
    <Screen title="Orvane" onBack={null}>
      <ValueRow
        title={tr('Building blocks', 'اجزای صفحه‌ها')}
        onClick={() => void openScreen('buildingBlocks')}
      />
    </Screen>
  )
}

/*
 * Connects the live data of the receiver to the sky view and the satellite list. NMEA lines and
 * the table of signal strengths both flow into one model, which is changed in place, and a timer
 * turns those changes into redraws at a limited rate. Both tabs show the rows of that same model,
 * so switching between them loses nothing. The model and its subscriptions live as long as the
 * page is mounted.
 */
import FormatListBulleted from '@mui/icons-material/FormatListBulleted'
import SatelliteAltOutlined from '@mui/icons-material/SatelliteAltOutlined'
import Box from '@mui/material/Box'
import Divider from '@mui/material/Divider'
import Tab from '@mui/material/Tab'
import Tabs from '@mui/material/Tabs'
import { useEffect, useState } from 'react'
import { tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { positionAgeS } from '../link/epochs.ts'
import { liveValue, watchLiveValue } from '../link/liveData.ts'
import { nmeaLineStream } from '../link/receiver.ts'
import { useLiveHolder } from '../link/useLiveValue.tsx'
import { parseNmeaSentence } from '../protocols/nmea.ts'
import type { SnrTable } from '../protocols/records.ts'
import { SatelliteListView } from './SatelliteListView.tsx'
import { ConstellationLegend, SatellitePositionSummary } from './SatellitePositionSummary.tsx'
import { SkyPlot } from './SkyPlot.tsx'
import { SatelliteViewModel } from './satelliteModel.ts'

/**
 * Bounds the cost of drawing when many sentences arrive at once; in return a change can show up to
 * a quarter of a second late.
 */
const REDRAW_MS = 250

/** The satellites above the receiver: where they stand, how strong they are and which of them are used. */
export default function SkyPlotScreen() {
  const t = useText()
  const [tab, setTab] = useState<'sky' | 'list'>('sky')
  const model = useSatelliteModel()
  const rows = model.rows
  // Sentences that waited on their way tell of a solution that is gone.
  const isOld = Boolean(useLiveHolder(positionAgeS)) && model.fix.position !== undefined
  // For an old position the summary below gets an empty fix and shows dashes, while the rows and
  // their count still come from the model.
  return (
    <Screen title={tr('Skyplot', 'اسکای‌پلات')} fill>
      <Tabs
        variant="fullWidth"
        value={tab}
        onChange={(_event, next) => setTab(next)}
        sx={{ flex: 'none', bgcolor: 'background.paper', borderBottom: 1, borderColor: 'divider' }}
      >
        <Tab
          value="sky"
          icon={<SatelliteAltOutlined />}
          iconPosition="start"
          label={t(tr('Sky', 'آسمان'))}
          sx={{ minHeight: 52 }}
        />
        <Tab
          value="list"
          icon={<FormatListBulleted />}
          iconPosition="start"
          label={t(tr('Satellites', 'ماهواره‌ها'))}
          sx={{ minHeight: 52 }}
        />
      </Tabs>
      {tab === 'sky' ? (
        <Box sx={{ flex: 1, overflow: 'auto' }}>
          <Box sx={{ maxWidth: 640, mx: 'auto', px: 0.5 }}>
            <SatellitePositionSummary fix={isOld ? {} : model.fix} rowCount={rows.length} />
            <Divider sx={{ mb: 1.25 }} />
            <ConstellationLegend />
            <SkyPlot rows={rows} />
          </Box>
        </Box>
      ) : (
        <SatelliteListView rows={rows} />
      )}
    </Screen>
  )
}

/** A model of its own for the open page, redrawn at most four times a second. */
function useSatelliteModel(): SatelliteViewModel {
  // The initialiser function makes one model for the life of the page; passing a new model
  // directly would construct another at each render.
  const [model] = useState(() => new SatelliteViewModel())
  // The count itself is never read. Raising it is what makes React render, since the model stays
  // the same object when its content changes.
  const [, redraw] = useState(0)
  useEffect(() => {
    // A plain variable and not state, so setting it does not render; any number of sentences
    // between two ticks ends in one redraw.
    let changed = false
    // Reads the current value from the live data itself, and ignores it until it has the shape of
    // a table.
    const mergeSnrTable = (): void => {
      const table = liveValue('device_snr_table')
      if (!isSnrTable(table)) return
      model.mergeSnrTable(table, Date.now())
      changed = true
    }
    // Each subscription returns the function that ends it, and the cleanup calls them all.
    const stops = [
      nmeaLineStream.listen((line) => {
        // Lines that do not parse are passed over without marking a change.
        const sentence = parseNmeaSentence(line)
        if (!sentence) return
        model.handleSentence(sentence, Date.now())
        changed = true
      }),
      watchLiveValue('device_snr_table', mergeSnrTable),
    ]
    const timer = setInterval(() => {
      // dropOld stands first so that it runs on each tick. With the operands swapped, a pending
      // change would skip it; as it is, satellites also age out when no more sentences arrive.
      if (!model.dropOld(Date.now()) && !changed) return
      changed = false
      redraw((count) => count + 1)
    }, REDRAW_MS)
    // Without this the timer and the listeners would go on feeding a model that no page shows.
    return () => {
      clearInterval(timer)
      for (const stop of stops) stop()
    }
  }, [model])
  return model
}

/**
 * Null has to be ruled out because its typeof is also object, and the in operator throws on it.
 * Only the presence of the key is checked, not what it holds.
 */
function isSnrTable(value: unknown): value is SnrTable {
  return typeof value === 'object' && value !== null && 'satellites' in value
}

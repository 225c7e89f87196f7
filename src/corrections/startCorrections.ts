import { startCorrectionAlarm } from './correctionAlarm.ts'
import { startCorrectionControl } from './correctionControl.ts'
import { loadNtripProfiles } from './ntripProfiles.ts'
import { loadTcpServerProfiles } from './tcpServers.ts'

/** To be called once at start-up, with the settings open and before the receiver is connected. */
export async function startCorrections(): Promise<void> {
  await loadNtripProfiles()
  await loadTcpServerProfiles()
  startCorrectionAlarm()
  await startCorrectionControl()
}

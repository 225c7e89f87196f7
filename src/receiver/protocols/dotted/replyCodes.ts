/*
 * Gives meaning to the numeric codes with which a dotted-key receiver answers. One table maps
 * codes to texts, and every lookup goes through `receiverReplyErrorText`, which tells a known code
 * from anything else. On top of it, one function makes a text for display and another grades the
 * code as good, warn, bad or unknown. The table therefore decides what counts as known, for the
 * texts and for the levels alike.
 */
import { integerField } from '../fields.ts'

/** Codes in status and error replies of the dotted-key dialect. */
const replyTexts: Record<number, string> = {
  1: 'Command Error',
  2: 'Path node does not exist.',
  3: 'Path node does not support this command.',
  4: 'Command is not supported by the current mode.',
  5: 'Parameter error.',
  6: 'Command failed.',
  7: 'Last command is in process.',
  8: 'Commands are not supported by this model.',
  101: 'Unable to initialize disk.',
  102: 'Unable to initialize GNSS board.',
  103: 'Unable to initialize radio.',
  104: 'Unable to initialize network module.',
  120: 'Unable to start recording.',
  121: 'Satellites status does not meet the requirement for data recording.',
  122: 'Not recording data. Unable to stop.',
  123: 'Too many commands to be processed.',
  201: 'Disk Error.',
  202: 'Initialization failed.',
  203: 'Not Ready.',
  204: 'No File',
  205: 'No Path',
  206: 'Invalid name.',
  207: 'Operation rejected.',
  208: 'File existed.',
  209: 'Invalid File.',
  210: 'Write protected.',
  211: 'Invalid device.',
  212: 'Inactive.',
  213: 'No system file.',
  214: 'Formatting is interrupted.',
  215: 'Timeout.',
  216: 'Locked.',
  217: 'Not enough space.',
  218: 'Too many open files.',
  300: 'Radio OK.',
  301: 'Radio type not supported.',
  302: 'Failed to initialize radio',
  303: 'Radio not ready.',
  304: 'Command is pending.',
  305: 'Command timeout.',
  306: 'Command error.',
  307: 'Unknown command',
  308: 'Buffer full.',
  309: 'Send error.',
  310: 'Task error.',
  311: 'Frequency out of range.',
  312: 'Verify error',
  400: 'Network ready.',
  401: 'Fail to initialize modem.',
  402: 'GPRS not ready.',
  403: 'No SIM card.',
  404: 'GPRS network error.',
  405: 'GPRS registeration error.',
  406: 'Command pending.',
  407: 'Command error.',
  408: 'Unknown command.',
  409: 'Connecting server.',
  410: 'Connect server error.',
  411: 'Connect server timeout.',
  412: 'Send data failed.',
  413: 'Network not ready.',
  414: 'SMS error.',
  415: 'Set mode failed.',
  416: 'Set mode error.',
  417: 'No MountPoint list.',
  418: 'Server connected',
  419: 'Reconnect server',
  420: 'NTRIP user name or password error.',
  421: 'Access point error.',
  422: 'Network roaming disabled.',
  423: 'Module is busy.',
  430: 'Module is initialized.',
  431: 'Network ready.',
  432: 'Failed to initiate the module',
  433: 'Connecting to server',
  434: 'Connect to server failed.',
  435: 'Connected to server.',
  436: 'Set NTRIP protocols failed.',
  437: 'Transmitting data.',
  438: 'Network Disconnected',
  440: 'GPRS power off',
  501: 'Not recording static data.',
  502: 'recording.',
  503: 'Waiting to start recording.',
  504: 'Not recording kinematic data.',
  505: 'Recording kinematic data',
  506: 'Waiting to start record kinematic data',
  507: 'Static file recording error.',
  508: 'Mainboard needs to upgrade to 10Hz/20Hz.',
  509: 'PDOP fails to meet the preset conditions.',
  510: 'Static file name error.',
  600: 'Initializing',
  601: 'Waiting to start base station.',
  602: 'Base has started.',
  603: 'Base has stopped.',
  604: 'Rover has reached Single solution.',
  605: 'Rover has reached Fixed solution.',
  610: 'Waiting to start but minimum PDOP value set has not been achieved.',
}

/** The text of a reply code; undefined for an unknown one and for a text that is no code. */
export function receiverReplyErrorText(reply: string): string | undefined {
  // A number that is not in the table gives undefined as well, so callers can't tell "no code"
  // from "unknown code" and need not.
  const code = integerField(reply)
  return code === undefined ? undefined : replyTexts[code]
}

/** What a status reply means; a reply without a known code says it itself. */
export function receiverReplyStatusText(reply: string): string {
  // "403" becomes "No SIM card.", while a plain word such as " OK " comes back as "OK". An empty
  // reply stays empty, as the table has no entry for 0.
  return receiverReplyErrorText(reply) ?? reply.trim()
}

/**
 * 'unknown' is kept apart from 'bad': it says that the reply could not be judged, not that
 * something failed.
 */
export type ReplyLevel = 'good' | 'warn' | 'bad' | 'unknown'

/**
 * A code counts here only if it also has a text above, because the level check asks for the text
 * first.
 */
const goodCodes = [300, 400, 418, 431, 435, 437, 502, 505, 602, 604, 605]
/**
 * States of waiting, connecting or standing idle: neither working fully nor failed.
 */
const warnCodes = [406, 409, 419, 423, 430, 433, 501, 503, 504, 506, 601, 603, 610]

/** Whether a radio or network module that reports this status is well. */
export function replyCodeLevel(reply: string): ReplyLevel {
  // Has to come first: without it a word or an unlisted number would fall through to 'bad'.
  if (receiverReplyErrorText(reply) === undefined) return 'unknown'
  // `Number` ignores leading zeros and blanks around the digits, so "0431" is looked up as 431.
  const code = Number(reply)
  // Bad is what remains: 403 has a text but stands in neither list, so it is 'bad'. A code newly
  // added to the table is bad too until it is put into one of the lists.
  return goodCodes.includes(code) ? 'good' : warnCodes.includes(code) ? 'warn' : 'bad'
}

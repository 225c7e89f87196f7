/**
 * Under an older Node.js npm leaves out parts that the build needs, and only warns. This says what to do, in
 * JavaScript that an old Node.js reads too. The Node.js of npm counts: scripts run on the one that npm installed.
 */
var agent = process.env.npm_config_user_agent || ''
var version = (/ node\/v([\d.]+)/.exec(agent) || [])[1] || process.versions.node
var parts = version.split('.')
var release = Number(parts[0]) + Number(parts[1]) / 100
if (release < 20.19 || (release >= 21 && release < 22.12)) {
  console.error(`\nOrvane needs Node.js 20.19 or newer (of 22: 22.12). This is ${version}.`)
  console.error('Install a newer one from https://nodejs.org, then run "npm install" again.\n')
  process.exit(1)
}

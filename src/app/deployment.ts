import file from '../../deployment.json' with { type: 'json' }

/**
 * Addresses, logins and keys of this installation, in groups named after what uses them. They stand in
 * `deployment.json` and nowhere in the code; an empty text means that no value is known.
 */
export const deployment = file

// The contracts that saved answers keep. An entry names its own as `schemaContract`.

export const CONTRACT_ID = 'assessmentEntry';
export const CONTRACT_VERSION = 'v1';

/** An attempt at a quiz. */
export const ASSESSMENT_ENTRY_CONTRACT = `${CONTRACT_ID}@${CONTRACT_VERSION}`;

/** What a form was sent with. */
export const GENERIC_ENTRY_CONTRACT = 'genericResponseEntry@v1';

// What a person can have made, and what the road to it looks like.

export const OUTPUT_TYPE_IDS = ['webpage', 'presentation', 'doc', 'sheet', 'image', 'audio', 'video'] as const;
export type OutputTypeId = (typeof OUTPUT_TYPE_IDS)[number];

/** What a creation can start from. */
export const OUTPUT_SOURCES = ['new', 'chat', 'page'] as const;
export type OutputSource = (typeof OUTPUT_SOURCES)[number];

export interface OutputType {
  pipeline: 'page' | 'image' | 'motion' | 'audio';
  /** File extensions that stand for the type, beside the usual ones of office files and media. */
  extensions?: string[];
  /** The format of the door through which it is asked for. */
  doorFormat?: 'presentation' | 'document' | 'spreadsheet' | 'webpage';
  /** The feature flag that opens it. */
  flag?: string;
  signedInOnly: boolean;
}

const MOTION_FLAG = 'motionExplainers';

export const OUTPUT_TYPES: Readonly<Record<OutputTypeId, OutputType>> = {
  webpage: { pipeline: 'page', extensions: ['html', 'htm'], doorFormat: 'webpage', signedInOnly: false },
  presentation: { pipeline: 'page', extensions: ['odp'], doorFormat: 'presentation', signedInOnly: false },
  doc: {
    pipeline: 'page',
    extensions: ['odt', 'rtf', 'md', 'txt'],
    doorFormat: 'document',
    signedInOnly: false,
  },
  sheet: { pipeline: 'page', extensions: ['ods'], doorFormat: 'spreadsheet', signedInOnly: false },
  image: { pipeline: 'image', extensions: ['svg', 'avif', 'bmp'], signedInOnly: true },
  audio: { pipeline: 'audio', extensions: ['aac', 'opus'], signedInOnly: true },
  video: { pipeline: 'motion', flag: MOTION_FLAG, signedInOnly: true },
};

export function isOutputType(value: unknown): value is OutputTypeId {
  return (OUTPUT_TYPE_IDS as readonly unknown[]).includes(value);
}

export function isOutputSource(value: unknown): value is OutputSource {
  return (OUTPUT_SOURCES as readonly unknown[]).includes(value);
}

/** The types that are offered. Films made of motion never are. */
export function availableKinds(_flags?: Record<string, boolean>): OutputTypeId[] {
  return OUTPUT_TYPE_IDS.filter((id) => OUTPUT_TYPES[id].flag !== MOTION_FLAG);
}

/** The steps from the wish to the finished thing. Pages are designed before they are written. */
export function outputSteps(type: OutputTypeId, _source: OutputSource = 'new'): ('intake' | 'design')[] {
  return OUTPUT_TYPES[type].pipeline === 'page' ? ['intake', 'design'] : ['intake'];
}

// What people can have made, in the names, words and colours that the whole program uses for it.
import type { OutputTypeId } from '#shared/page/making/output-types.ts';

/** What a kind is called by those who make it. By another name, they make something else. */
interface KindNames {
  /** What its doors begin with: "doc-blank", "doc-ai". */
  door: string;
  /** Goes to the service with each request. */
  format: string;
  /** Goes there with the questions about what is more than a page in that format. */
  intent: 'form' | 'images' | 'video' | 'audio' | null;
  /** What a conversation makes. */
  chat: OutputTypeId | 'form';
  /** Its flow in the run log. */
  flow: string;
}

/** In the order of the New menu, where films come last. */
export const KIND_NAMES = {
  document: { door: 'doc', format: 'document', intent: null, chat: 'doc', flow: 'doc-ai' },
  presentation: { door: 'deck', format: 'presentation', intent: null, chat: 'presentation', flow: 'deck-ai' },
  sheet: { door: 'sheet', format: 'spreadsheet', intent: null, chat: 'sheet', flow: 'sheet-ai' },
  webpage: { door: 'webpage', format: 'webpage', intent: null, chat: 'webpage', flow: 'webpage-ai' },
  form: { door: 'form', format: 'form', intent: 'form', chat: 'form', flow: 'form-ai' },
  image: { door: 'images', format: 'image', intent: 'images', chat: 'image', flow: 'image-ai' },
  audio: { door: 'audio', format: 'audio', intent: 'audio', chat: 'audio', flow: 'audio-ai' },
  explainer: { door: 'video', format: 'video', intent: 'video', chat: 'video', flow: 'video-ai' },
  infographic: {
    door: 'infographic',
    format: 'infographic',
    intent: 'images',
    chat: 'image',
    flow: 'infographic-ai',
  },
} as const satisfies Record<string, KindNames>;

export type CreateKindKey = keyof typeof KIND_NAMES;
export const CREATE_KINDS = Object.keys(KIND_NAMES) as CreateKindKey[];

/** What the doors of a kind begin with. */
export type KindDoor = (typeof KIND_NAMES)[CreateKindKey]['door'];
/** What the runs that make one are called in the run log. */
export type KindFlow = (typeof KIND_NAMES)[CreateKindKey]['flow'];
/** The doors behind which Vyr makes one. */
export type AiDoor = `${KindDoor}-ai`;

export function aiDoorOf(kind: CreateKindKey): AiDoor {
  return `${KIND_NAMES[kind].door}-ai`;
}

/** What the door makes, whichever way. */
export function kindBehind(door: string): CreateKindKey | undefined {
  return kindNamed('door', door.replace(/-[a-z]+$/, ''));
}

/** The first one that is called so there. */
export function kindNamed(where: keyof KindNames, name: string): CreateKindKey | undefined {
  return CREATE_KINDS.find((kind) => KIND_NAMES[kind][where] === name);
}

export interface KindTone {
  tile: string;
  mark: string;
}

export const KIND_TONE: Readonly<Record<CreateKindKey, KindTone>> = {
  document: { tile: '#eaf1fe', mark: '#1d4ed8' },
  presentation: { tile: '#fdf0e7', mark: '#c2410c' },
  webpage: { tile: '#ecedfc', mark: '#4338ca' },
  form: { tile: '#e7f5ef', mark: '#047857' },
  sheet: { tile: '#ebf5e6', mark: '#3f7d1f' },
  image: { tile: '#fcebf3', mark: '#be185d' },
  explainer: { tile: '#f1ebfd', mark: '#6d28d9' },
  audio: { tile: '#fdf3e2', mark: '#b45309' },
  infographic: { tile: '#e6f4f7', mark: '#0e7490' },
};

const WORDS = {
  document: 'Doc',
  presentation: 'Slides',
  webpage: 'Web',
  form: 'Form',
  sheet: 'Sheet',
  image: 'Image',
  explainer: 'Video',
  audio: 'Audio',
  infographic: 'Chart',
  folder: 'Folder',
  upload: 'Upload',
  chat: 'Chat',
} as const;

export type KindWordKey = keyof typeof WORDS;

/** In English, whatever the language of the program: it is part of the tile's picture. */
export function typeWord(key: KindWordKey): string {
  return WORDS[key];
}

export function kindLabelKey(kind: CreateKindKey): string {
  return `kinds.${kind}.label`;
}

/** What the composer asks for a kind that was only chosen. */
export function kindPromptKey(kind: CreateKindKey): string {
  return `kinds.${kind}.prompt`;
}

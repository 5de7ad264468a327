// What people can have made, in the words and colours that the whole program uses for it.

export const CREATE_KINDS = [
  ...(['document', 'presentation', 'webpage', 'form', 'sheet', 'image'] as const),
  ...(['explainer', 'audio', 'infographic'] as const),
] as const;
export type CreateKindKey = (typeof CREATE_KINDS)[number];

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

// What the create panel opens with behind each of Vyr's doors.

export interface CreatePreset {
  initialPrompt: string;
  visualFormat?: 'presentation' | 'document' | 'webpage';
  contentIntent?: 'form' | 'images' | 'video' | 'audio';
  imageSubtype?: 'infographic';
  /** The person may choose a design. */
  offerDesign?: true;
}

/** `initialPrompt` is what was typed already: pictures, films and recordings begin with it. Null for any other door. */
export function aiDoorPreset(
  door: string,
  { initialPrompt = '' }: { initialPrompt?: string } = {},
): CreatePreset | null {
  if (!Object.hasOwn(PRESETS, door)) return null;
  const { keepsTyped, ...preset } = PRESETS[door as keyof typeof PRESETS] as DoorPreset;
  return { initialPrompt: keepsTyped ? initialPrompt : '', ...preset };
}

export type AiDoor = keyof typeof PRESETS;

type DoorPreset = Omit<CreatePreset, 'initialPrompt'> & { keepsTyped?: true };

const PRESETS = {
  'deck-ai': { visualFormat: 'presentation', offerDesign: true },
  'doc-ai': { visualFormat: 'document', offerDesign: true },
  'webpage-ai': { visualFormat: 'webpage', offerDesign: true },
  'form-ai': { contentIntent: 'form', offerDesign: true },
  'images-ai': { contentIntent: 'images', keepsTyped: true },
  'infographic-ai': { contentIntent: 'images', imageSubtype: 'infographic' },
  'video-ai': { contentIntent: 'video', keepsTyped: true },
  'audio-ai': { contentIntent: 'audio', keepsTyped: true },
} as const satisfies Record<string, DoorPreset>;

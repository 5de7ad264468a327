// The doors of the New menu, and what the host does behind each.

export interface CreateDoorHost {
  onCreateDocument?(): void;
  onCreatePresentation?(): void;
  onCreateDocumentWithAI?(): void;
  onCreateDocumentCowrite?(): void;
  onCreateDocumentFromTemplate?(): void;
  onCreatePresentationWithAI?(): void;
  onCreatePresentationCowrite?(): void;
  onCreatePresentationFromTemplate?(): void;
  onCreateWebpageWithAI?(): void;
  onCreateFormWithAI?(): void;
  onCreateImagesWithAI?(): void;
  onCreateAudioWithAI?(): void;
  onCreateSheet?(): void;
  onCreateSheetWithAI?(): void;
  onCreateVideoWithAI?(): void;
  onCreateVideoFromFiles?(): void;
  onBrowseTemplates?(): void;
  onCreateFolder?(): void;
  onUpload?(): void;
  onImportFromGitHub?(): void;
}

/** What the host's operation behind each door is called. */
export const DOORS = {
  'doc-blank': 'onCreateDocument',
  'deck-blank': 'onCreatePresentation',
  'doc-ai': 'onCreateDocumentWithAI',
  'doc-cowrite': 'onCreateDocumentCowrite',
  'doc-template': 'onCreateDocumentFromTemplate',
  'deck-ai': 'onCreatePresentationWithAI',
  'deck-cowrite': 'onCreatePresentationCowrite',
  'deck-template': 'onCreatePresentationFromTemplate',
  'webpage-ai': 'onCreateWebpageWithAI',
  'form-ai': 'onCreateFormWithAI',
  'images-ai': 'onCreateImagesWithAI',
  'audio-ai': 'onCreateAudioWithAI',
  'sheet-blank': 'onCreateSheet',
  'sheet-ai': 'onCreateSheetWithAI',
  'video-ai': 'onCreateVideoWithAI',
  'video-slides': 'onCreateVideoFromFiles',
  templates: 'onBrowseTemplates',
  folder: 'onCreateFolder',
  upload: 'onUpload',
  github: 'onImportFromGitHub',
} as const satisfies Record<string, keyof CreateDoorHost>;

export type CreateDoor = keyof typeof DOORS;

/** These always answer a function, which does nothing when the host has none. */
const ALWAYS: ReadonlySet<CreateDoor> = new Set([
  'images-ai',
  'audio-ai',
  'sheet-blank',
  'sheet-ai',
  'video-ai',
  'video-slides',
]);

export function hasDoor(host: CreateDoorHost, door: CreateDoor): boolean {
  return host[DOORS[door]] !== undefined;
}

export function doorHandler(host: CreateDoorHost, door: CreateDoor): (() => void) | undefined {
  return host[DOORS[door]] ?? (ALWAYS.has(door) ? () => {} : undefined);
}

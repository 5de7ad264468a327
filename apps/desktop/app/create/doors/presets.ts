// What the create panel opens with behind each of Vyr's doors.
import { aiDoorOf, KIND_NAMES, kindBehind } from '../../core/kinds/kinds.ts';

export interface CreatePreset {
  initialPrompt: string;
  visualFormat?: string;
  contentIntent?: string;
  imageSubtype?: 'infographic';
  /** The person may choose a design. */
  offerDesign?: true;
}

/** `initialPrompt` is what was typed already: pictures, films and recordings begin with it. Null for any other door. */
export function aiDoorPreset(
  door: string,
  { initialPrompt = '' }: { initialPrompt?: string } = {},
): CreatePreset | null {
  const kind = kindBehind(door);
  // A sheet needs no more than its format.
  if (!kind || kind === 'sheet' || door !== aiDoorOf(kind)) return null;
  const { format, intent } = KIND_NAMES[kind];
  const isPage = !intent || intent === 'form';
  return {
    initialPrompt: isPage || kind === 'infographic' ? '' : initialPrompt,
    ...(intent ? { contentIntent: intent } : { visualFormat: format }),
    ...(kind === 'infographic' && { imageSubtype: kind }),
    ...(isPage && { offerDesign: true }),
  };
}

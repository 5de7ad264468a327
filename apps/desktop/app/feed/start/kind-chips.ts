// The chips below the feed's field. Each begins a request; the one for videos also settles what is made, whatever the words read
// like.
import { type CreateKindKey, kindPromptKey } from '../../core/kinds/kinds.ts';

/** A video of slides that exist already, which the chat makes. */
export const VIDEO_SLIDES_KIND = 'video-slides';

export type HomeKind = 'video' | typeof VIDEO_SLIDES_KIND | null;

export interface KindChip {
  type: CreateKindKey;
  locks?: 'video';
}

const CHIPS: readonly KindChip[] = [
  ...(['document', 'presentation', 'webpage', 'form', 'sheet'] as const).map((type) => ({ type })),
  { type: 'explainer', locks: 'video' },
];

export function kindChips(hasVideo: boolean): KindChip[] {
  return CHIPS.filter(({ locks }) => !locks || hasVideo);
}

export function lockedKindOfChip(type: string, chips: readonly KindChip[] = []): 'video' | null {
  return chips.find((chip) => chip.type === type)?.locks ?? null;
}

export interface Pick {
  kind: HomeKind;
  /** The key of the text that the request begins with; null leaves the field as it is. */
  promptKey: string | null;
}

/** The chip for videos goes on from none to a video, to one of slides where there is a chat, and back to none. */
export function pickedKind(
  type: CreateKindKey,
  { chips, kind, hasChat }: { chips: readonly KindChip[]; kind: HomeKind; hasChat: boolean },
): Pick {
  const promptKey = kindPromptKey(type);
  if (lockedKindOfChip(type, chips) !== 'video') return { kind: null, promptKey };
  if (kind === null) return { kind: 'video', promptKey };
  if (kind === 'video' && hasChat) return { kind: VIDEO_SLIDES_KIND, promptKey: 'feed.kind.promptVideoSlides' };
  return { kind: null, promptKey: null };
}

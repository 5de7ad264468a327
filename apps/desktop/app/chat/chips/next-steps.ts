// What can follow an answer: the replies that Vyr suggests, and what the program itself can do next.
import { oneLine } from '#shared/text/one-line.ts';
import type { ChatChip } from './starters.ts';

export const MAX_REPLIES = 3;
export const REPLY_MAX_CHARS = 80;

export const ACTIONS = {
  retry: { id: 'retry', label: 'chat.next.retry', icon: 'retry', action: { type: 'resend' } },
  save: { id: 'save', label: 'chat.next.save', icon: 'save', action: { type: 'save' } },
  toVideo: {
    id: 'toVideo',
    label: 'chat.next.toVideo',
    icon: 'video',
    kind: 'video',
    needs: 'video',
    action: { type: 'send', message: 'chat.next.toVideoMsg' },
  },
} as const satisfies Record<string, ChatChip>;

export interface FinishedTurn {
  /** It has failed. */
  error?: boolean;
  /** It has failed because the person has reached the usage limit. */
  limit?: boolean;
  replies?: unknown;
  /** It has made a file that is not among the person's files yet. */
  unsavedFile?: boolean;
  /** "page", "slides" or something else. */
  made?: string | null;
  available?: readonly string[];
  videoInThread?: boolean;
}

export function pickNextSteps(turn: FinishedTurn): ChatChip[] {
  if (turn.error) return turn.limit ? [] : [ACTIONS.retry];
  const steps: ChatChip[] = cleanReplies(turn.replies).map((text, position) => ({
    id: `reply-${position}`,
    label: '',
    text,
    action: { type: 'say', text },
  }));
  if (turn.unsavedFile) steps.push(ACTIONS.save);
  const isShown = turn.made === 'page' || turn.made === 'slides';
  if (isShown && turn.available?.includes('video') && !turn.videoInThread) steps.push(ACTIONS.toVideo);
  return steps;
}

/** The suggested replies that can stand on a chip. */
export function cleanReplies(replies: unknown): string[] {
  const kept = new Map<string, string>();
  for (const reply of Array.isArray(replies) ? replies : []) {
    if (kept.size === MAX_REPLIES) break;
    if (typeof reply !== 'string') continue;
    const text = oneLine(reply);
    const key = text.toLowerCase();
    if (text && text.length <= REPLY_MAX_CHARS && !kept.has(key)) kept.set(key, text);
  }
  return [...kept.values()];
}

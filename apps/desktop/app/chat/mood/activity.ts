// What Vyr does, as its face shows it.

import { attachKind } from '#shared/chat/attachment-rules.ts';
import type { FaceActivity } from '../face/pose.ts';
import type { ChatTurn } from '../store/turn.ts';

/** `textAt` is when the turn's text last changed. */
export function turnActivity(turn: ChatTurn | undefined, textAt = 0): FaceActivity {
  if (!turn) return 'idle';
  const { making, activity, text, attachments } = turn;
  if (turn.done) {
    if (turn.error) return 'error';
    return turn.artifacts.length > 0 || turn.createFlow ? 'proud' : 'done';
  }
  if (making.length > 0) return making.some(({ kind }) => kind === 'image') ? 'drawing' : 'making';
  if (activity && activity.at >= textAt) return activity.kind === 'search' ? 'searching' : 'recalling';
  if (text) return 'writing';
  return attachments.some(({ kind, name }) => (kind || attachKind(name)) !== 'image') ? 'reading' : 'thinking';
}

const STEPS: Record<string, FaceActivity> = { analyze: 'reading', search: 'searching', image: 'drawing' };

/** While something is built inside the conversation. */
export function stepActivity(step: string | null): FaceActivity {
  return STEPS[step ?? ''] ?? 'building';
}

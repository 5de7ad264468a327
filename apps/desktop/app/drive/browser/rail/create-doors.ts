// The doors of the New menu. The host says what it does behind each.
import type { KindDoor } from '../../../core/kinds/kinds.ts';

/** The ways to make a thing. */
export type Way = 'blank' | 'ai' | 'cowrite' | 'template';

export type CreateDoor = `${KindDoor}-${Way}` | 'video-slides' | 'templates' | 'folder' | 'upload' | 'github';

/** Whoever has no operation for a door doesn't have that door. */
export type CreateDoorHost = Partial<Record<CreateDoor, () => void>>;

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
  return host[door] !== undefined;
}

export function doorHandler(host: CreateDoorHost, door: CreateDoor): (() => void) | undefined {
  return host[door] ?? (ALWAYS.has(door) ? () => {} : undefined);
}

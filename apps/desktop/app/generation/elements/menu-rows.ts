// The elements that Vyr can make from the page's menus, and by which call.
import { elementCallId } from '#shared/device-ai/routing/call-ids.ts';
import { isPrivateAi, privateAiAvailable } from '../../core/private-mode/private-ai.ts';

export interface MenuRow {
  kind: string;
  source?: string;
}

export const MENU_ROWS: readonly MenuRow[] = [
  { kind: 'image', source: 'generate' },
  { kind: 'image', source: 'search' },
  { kind: 'diagram' },
  { kind: 'figure' },
  { kind: 'chart' },
  { kind: 'table' },
  { kind: 'video', source: 'search' },
  { kind: 'quiz' },
  { kind: 'form' },
  { kind: 'audio', source: 'narration' },
  { kind: 'simulation' },
  { kind: 'game' },
  { kind: 'block' },
];

/** This computer draws and speaks by itself, in place of the service. */
export function makesMediaHere(): boolean {
  return privateAiAvailable() && isPrivateAi();
}

/** The call that makes the row's element. */
export function rowCallId({ kind, source }: MenuRow, isHere = makesMediaHere()): string {
  if (isHere && kind === 'image' && source === 'generate') return 'image-gen.draw';
  if (isHere && kind === 'audio') return 'audio.record';
  return elementCallId(kind, source);
}

// Which elements Vyr can make from the page's menus, and by which call.
import { elementCallId } from '#shared/device-ai/routing/call-ids.ts';
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { isPrivateAi, privateAiAvailable } from '../../core/private-mode/private-ai.ts';
import { lacksPack, offerPictureModel, offerSpeechModel } from '../private-setup/offers.ts';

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

/** True refuses the row's element: the person is offered the model that it lacks on this computer, or knows why nothing comes of it. */
export function guardRow(row: MenuRow): boolean {
  const callId = rowCallId(row);
  const offer = { 'image-gen.draw': offerPictureModel, 'audio.record': offerSpeechModel }[callId];
  if (!offer || !lacksPack(callId)) return guardAiCall(callId);
  void offer();
  return true;
}

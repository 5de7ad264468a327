// What becomes of an element's row that can't be had now.
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { lacksPack, offerPictureModel, offerSpeechModel } from '../private-setup/offers.ts';
import { type MenuRow, rowCallId } from './menu-rows.ts';

/** True refuses the row's element: the person is offered the model that it lacks on this computer, or knows why nothing comes of it. */
export function guardRow(row: MenuRow): boolean {
  const callId = rowCallId(row);
  const offer = { 'image-gen.draw': offerPictureModel, 'audio.record': offerSpeechModel }[callId];
  if (!offer || !lacksPack(callId)) return guardAiCall(callId);
  void offer();
  return true;
}

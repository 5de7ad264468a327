// Where something to listen to is asked for, with or without words for it.
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { SPEECH_CALL } from '../../generation/audio/audio-calls.ts';
import { withRealAccount } from '../session/guests/sign-up-ask.ts';

/** What is made lies in the folder. A guest makes an account first. */
export function askForAudio(folder: string, request?: string): void {
  withRealAccount('audio', (placeNow) => beginAudio(placeNow(folder), request));
}

function beginAudio(folderPath: string, request?: string): void {
  if (!guardAiCall(SPEECH_CALL, () => beginAudio(folderPath, request)))
    openOverlay('audioProject', { dest: { kind: 'folder', folderPath }, ...(request && { request }) });
}

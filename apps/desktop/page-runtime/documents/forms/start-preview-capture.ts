/** For pages that are only looked at, where the page runtime doesn't run: their forms are kept all the same. */
import { FRAME_IPC, frameEnvelope } from '#shared/frame/frame-envelope.ts';
import { answerBesidePage } from '../../core/input/other-site.ts';
import { installSubmitCapture } from './submit-capture.ts';

const capture = installSubmitCapture((data) =>
  parent.postMessage(frameEnvelope('form:submitted', [{ data }]), '*'),
);
addEventListener('message', ({ source, data }) => {
  if (source === parent && data?.type === FRAME_IPC && data.channel === 'form:kept') capture.settled();
});
addEventListener('submit', (event) => {
  if (!event.defaultPrevented) answerBesidePage(event);
});

/** For pages that are only looked at, where the page runtime doesn't run: their forms are kept all the same. */
import { FRAME_IPC, frameEnvelope, shellOriginFor } from '#shared/frame/frame-envelope.ts';
import { isDocumentHost } from '#shared/shell/local-hosts.ts';
import { answerBesidePage } from '../../core/input/other-site.ts';
import type { PageAnswers } from '../../data-runtime/page-answers.ts';
import { installFileNote } from './file-note.ts';
import { installSubmitCapture } from './submit-capture.ts';

/** Another page may have put this one into a frame, to hear what is typed here. */
const app = isDocumentHost(location.host) ? shellOriginFor(location.origin) : '*';
const send = (data: object) => parent.postMessage(frameEnvelope('form:submitted', [{ data }]), app);
const capture = installSubmitCapture(send);

/** Waits for the shell's answer to what the page's own scripts had no place for. */
let told: ((isKept: boolean) => void) | null = null;
const pageAnswers: PageAnswers = {
  keep: (entry) =>
    new Promise((resolve, reject) => {
      told = (isKept) => (isKept ? resolve() : reject(new Error('Not kept')));
      send(entry);
    }),
};
(window as { LXPageAnswers?: PageAnswers }).LXPageAnswers = pageAnswers;

addEventListener('message', ({ source, data }) => {
  if (source !== parent || data?.type !== FRAME_IPC || data.channel !== 'form:kept') return;
  const isKept = data.args?.[0]?.ok === true;
  if (told) told(isKept);
  else capture.settled(isKept);
  told = null;
});
addEventListener('submit', (event) => {
  if (!event.defaultPrevented) answerBesidePage(event);
});
installFileNote();

/*
 * Runs `sendRequest` through its questions with only the final stream replaced. Each test leaves
 * the call pending, waits until the intake shows the prompt, and then gives the answers that let
 * it go on. The stub's arguments and the kept words show what came of it.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { keepRequest, unsentRequest } from '../../../create/composer/panel-requests.ts';
import { NO_ANSWERS } from '../../../generation/intake/chips.ts';
import { followRequests } from '../../ai-runs/moved-requests.ts';
import { tellOfPathMove } from '../../files/path-moves.ts';
import { giveAnswers } from '../ask-before.ts';
import { endCreateFlow } from '../end-create-flow.ts';
import { intake } from '../flow/intake.ts';
import { runOnStream } from '../stream/run-request.ts';
import { sendRequest } from './send-request.ts';

// Resolves to true, so a run counts as done and its request is forgotten.
vi.mock('../stream/run-request.ts', () => ({ runOnStream: vi.fn(async () => true) }));

test('what is asked for in a folder is made there, also when that gets another name while Vyr asks', async () => {
  onTestFinished(followRequests());
  onTestFinished(() => endCreateFlow());
  const sent = sendRequest({ folderPath: 'ws/Plan' }, 'A leaflet');
  await expect.poll(() => intake.get().prompt).toBe('A leaflet');
  // Comes after the poll, when the run already follows its folder; the answers come last, as the
  // path is read after them.
  tellOfPathMove('ws/Plan', 'ws/Fair');
  giveAnswers({ aiPrompt: 'A leaflet for bakers', folderName: '', intake: null, answers: NO_ANSWERS });
  expect(await sent).toBe(true);
  expect(vi.mocked(runOnStream).mock.lastCall![0]).toMatchObject({ folderPath: 'ws/Fair' });
});

test('what is half-typed about a folder stays while a request from elsewhere is at work there, and after it', async () => {
  onTestFinished(() => sessionStorage.clear());
  const about = { folderPath: 'ws/Fair', changesFolder: true };
  keepRequest(about, 'Add the pric');
  let atWork = '';
  // Reads the kept words in the middle of the run, before a finished request is taken out.
  vi.mocked(runOnStream).mockImplementationOnce(async () => {
    atWork = unsentRequest(about);
    return true;
  });
  const sent = sendRequest(about, 'Make the pages shorter');
  await expect.poll(() => intake.get().prompt).toBe('Make the pages shorter');
  giveAnswers({ aiPrompt: 'Make the pages shorter', folderName: '', intake: null, answers: NO_ANSWERS });
  expect(await sent).toBe(true);
  // The sent words wait on a line below the half-typed ones, and only they go at the end.
  expect([atWork, unsentRequest(about)]).toEqual(['Add the pric\nMake the pages shorter', 'Add the pric']);
});

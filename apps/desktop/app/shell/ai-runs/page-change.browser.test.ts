import { expect, test, vi } from 'vitest';
import { setDeviceRoutes } from '../../core/ai/ai-routing.ts';
import { installOverlayScreens } from '../../core/overlays/known-screens.ts';
import { session } from '../../core/session/session.ts';
import { returnedRequest } from '../../generation/page-edit/edit-run.ts';
import { onIntakeBuild } from '../creating/after-asking.ts';
import { onIntakeCancel } from '../creating/ask-before.ts';
import { INTAKE_SCREEN, intake, setIntake } from '../creating/flow/intake.ts';
import { sendPageChange } from './page-change.ts';
import { aiRunning, clearStatus } from './run-status.ts';
import { aiWorkOnFile } from './work-on-file.ts';

vi.mock('./work-on-file.ts', { spy: true });

test.each([
  ['its questions are closed', onIntakeCancel],
  ['somebody goes back from its questions', () => setIntake({ prompt: null })],
  [
    'another run has begun meanwhile',
    () => {
      aiRunning.set({ active: true, status: 'Working' });
      return onIntakeBuild({ aiPrompt: 'Shorter, and in French' } as Parameters<typeof onIntakeBuild>[0]);
    },
  ],
])('the page has its request again when %s', async (_, leave) => {
  installOverlayScreens({ [INTAKE_SCREEN]: () => null });
  setDeviceRoutes({ manifest: { calls: {} }, deviceModelReady: false });
  session.set({ user: { id: 'ada', email: 'ada@x.test' } as never, authChecked: true });
  returnedRequest.set(null);
  expect(sendPageChange('Shorter', 'ws/a.html')).toBe(true);
  await expect.poll(() => intake.get().prompt).toBe('Shorter');
  expect(returnedRequest.get()).toBe(null);
  await leave();
  await expect.poll(returnedRequest.get).toEqual({ pagePath: 'ws/a.html', prompt: 'Shorter' });
  clearStatus();
});

test('what a page’s template asks for goes along with the answers, and not into the person’s words', async () => {
  const changed = vi.mocked(aiWorkOnFile);
  changed.mockResolvedValue({ outcome: 'done', openPath: 'ws/cv.html' });
  sendPageChange('For a baker', 'ws/cv.html', async () => 'Never make up a job.');
  await expect.poll(() => intake.get().prompt).toBe('For a baker');
  await onIntakeBuild({ aiPrompt: 'For a baker, in French' } as Parameters<typeof onIntakeBuild>[0]);
  await expect
    .poll(() => changed.mock.lastCall)
    .toMatchObject([
      'ws/cv.html',
      'For a baker, in French\n\nNever make up a job.',
      undefined,
      { typed: 'For a baker' },
    ]);
});

import { expect, onTestFinished, test, vi } from 'vitest';
import { letWait, waitingHandoffs } from '../../chat/store/waiting-handoffs.ts';
import { inPrivateMode, setDeviceRoutes } from '../../core/ai/ai-routing.ts';
import { installOverlayScreens } from '../../core/overlays/known-screens.ts';
import { session } from '../../core/session/session.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { returnedRequest } from '../../generation/page-edit/edit-run.ts';
import { onIntakeBuild } from '../creating/after-asking.ts';
import { onIntakeCancel } from '../creating/ask-before.ts';
import { attachments, setAttachments } from '../creating/flow/attachments.ts';
import { beginChatBuild, chatBuild, endChatBuild } from '../creating/flow/chat-host.ts';
import { INTAKE_SCREEN, intake, setIntake } from '../creating/flow/intake.ts';
import { fillTemplate } from '../creating/templates-screen.tsx';
import { changeAsAsked } from './asked-change.ts';
import { sendPageChange } from './page-change.ts';
import { aiRunning, clearStatus } from './run-status.ts';
import { aiWorkOnFile } from './work-on-file.ts';

vi.mock('../../core/ai/ai-routing.ts', { spy: true });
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

test.each(['still asks its questions', 'has come to nothing'])(
  'a request over a page is asked about there when a build of a conversation %s',
  async (how) => {
    beginChatBuild({ threadId: 'a', request: 'A quiz', title: 'Quiz' } as Parameters<typeof beginChatBuild>[0]);
    if (how === 'has come to nothing') endChatBuild(null, 'failed');
    expect(sendPageChange('Shorter', 'ws/a.html')).toBe(true);
    await expect.poll(() => intake.get().prompt).toBe('Shorter');
    expect(chatBuild.get()).toBe(null);
    onIntakeCancel();
  },
);

test('a request for a page that this computer would change, and that was left, waits in the bar over it', async () => {
  returnedRequest.set(null);
  vi.mocked(inPrivateMode).mockReturnValueOnce(true);
  expect(sendPageChange('Shorter', 'ws/a.html')).toBe(true);
  await expect.poll(returnedRequest.get).toEqual({ pagePath: 'ws/a.html', prompt: 'Shorter' });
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

test('what is attached to the composer is still there after an open page was changed', async () => {
  const changed = vi.mocked(aiWorkOnFile);
  changed.mockResolvedValue({ outcome: 'done', openPath: 'ws/cv.html' });
  setAttachments({ ids: ['report'], wsSlug: 'ws' });
  sendPageChange('Half as long', 'ws/cv.html');
  await expect.poll(() => intake.get().prompt).toBe('Half as long');
  await onIntakeBuild({ aiPrompt: 'Half as long' } as Parameters<typeof onIntakeBuild>[0]);
  await expect.poll(() => changed.mock.lastCall?.[1]).toBe('Half as long');
  // The flow of the request ends right after the change.
  await new Promise((done) => setTimeout(done, 50));
  expect(attachments.get().ids).toEqual(['report']);
});

test('a conversation that has asked for a change of a page hears when it is done', async () => {
  vi.mocked(aiWorkOnFile).mockResolvedValue({ outcome: 'done', openPath: 'ws/cv.html' });
  setAttachments({ ids: [] });
  const heard: unknown[] = [];
  const stop = chatBuild.subscribe(() => heard.push(chatBuild.get()?.ended));
  beginChatBuild({ threadId: 'a', request: 'Shorter', title: 'CV' } as Parameters<typeof beginChatBuild>[0]);
  await changeAsAsked('ws/cv.html', 'Shorter', 'Shorter');
  stop();
  expect(heard).toContainEqual({ openPath: 'ws/cv.html', outcome: 'done' });
  expect(chatBuild.get()).toBe(null);
});

test('a page that is changed for a conversation at another try has its card there, too', async () => {
  const changed = vi.mocked(aiWorkOnFile);
  changed.mockResolvedValue({ outcome: 'failed', openPath: null });
  const asked = vi.fn(async (_address: string) => Response.json({}));
  vi.stubGlobal('fetch', asked);
  onTestFinished(() => void vi.unstubAllGlobals());
  const cards = () => asked.mock.calls.filter(([address]) => address.includes('/a/page-artifacts')).length;
  const wish = { threadId: 'a', request: 'Shorter', title: 'CV' };
  letWait(wish);
  beginChatBuild(wish as Parameters<typeof beginChatBuild>[0]);
  await changeAsAsked('ws/cv.html', 'Shorter', 'Shorter');
  expect([chatBuild.get(), cards(), waitingHandoffs.get()]).toEqual([null, 0, [wish]]);
  changed.mock.lastCall?.[3]?.doneLater?.('ws/cv.html');
  await expect.poll(cards).toBe(1);
  expect(waitingHandoffs.get()).toEqual([]);
});

test('what a new page is to be filled with waits in the bar over it when Vyr is at work elsewhere', () => {
  returnedRequest.set(null);
  aiRunning.set({ active: true, status: 'Working' });
  fillTemplate('cv', 'ws/cv.html', 'For a nurse', { t, locale: 'en' });
  const prompt = t('templateGallery.fillRequest', { prompt: 'For a nurse' });
  expect(returnedRequest.get()).toEqual({ pagePath: 'ws/cv.html', prompt });
  clearStatus();
});

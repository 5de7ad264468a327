/*
 * Drives VideoSlot in a browser page, and calls handOverVideo directly where no screen is needed.
 * `show` puts a conversation 't' with a single answer into the chat store and passes the slot's
 * handoffs on to handOverVideo, so a click runs through to the flow kept in videoFlows. Both
 * stores are shared by the tests, so the flows are emptied before each one, and chatApi gets its
 * own methods back afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ChatArtifact, ChatMessage, CreateFlowHandoff } from '#shared/chat/chat-thread.ts';
import { parentOf } from '#shared/files/drive-path.ts';
import '../../core/kit/look.css';
import { I18nProvider } from '../../core/words/provider.tsx';
import { chatApi } from '../client/chat-api.ts';
import { chat, NO_CHATS } from '../store/chat-store.ts';
import { offeredHandoff } from '../store/handoffs.ts';
import type { ChatHandoff } from '../store/turn.ts';
import { flowOf, videoFlows } from '../video/flow-state.ts';
import { handOverVideo, VideoSlot } from './video-slot.tsx';

const HANDOFF: CreateFlowHandoff = { request: 'A film', outputType: 'video', source: 'chat', title: 'Fair' };
const FILMS = {
  useFolders: () => [],
  saveFirst: async () => true,
  folderBeside: parentOf,
  onMade: () => undefined,
};

const upload = (name: string, messageId: string) =>
  ({ id: name, kind: 'upload', name, path: `w/${name}`, messageId, fileKind: '' }) as ChatArtifact;
const answer = (createFlow: CreateFlowHandoff) => ({ id: 'm2', role: 'assistant', createFlow }) as ChatMessage;

/**
 * Copied before a test replaces a method; the restore writes into the same object, because the
 * slot's modules hold that one.
 */
const real = { ...chatApi };
beforeEach(() => videoFlows.set(new Map()));
afterEach(() => void Object.assign(chatApi, real));

async function show(createFlow: CreateFlowHandoff, artifacts: ChatArtifact[] = []) {
  // The answer is also the newest message, without which the slot would show nothing for its
  // handoff.
  chat.set({ ...NO_CHATS, currentId: 't', open: { id: 't', messages: [answer(createFlow)], artifacts } });
  const onHandoff = vi.fn((threadId: string, handoff: ChatHandoff) =>
    handOverVideo(threadId, handoff, 'w', FILMS),
  );
  await render(
    <I18nProvider>
      <VideoSlot flowKey="t" workspaceId="w" films={FILMS} isBusy={false} onHandoff={onHandoff} />
    </I18nProvider>,
  );
  return onHandoff;
}

test('the person chooses the kind, and the film begins with what was attached last', async () => {
  chatApi.videoChoice = vi.fn(async () => ({
    handoff: { ...HANDOFF, videoFromAsk: true as const },
    materialIds: [],
  }));
  // The last upload that can be shown is b.html of 'm1', so a.png of the same message comes along,
  // old.png of 'm0' stays out, and c.zip is no material for a film.
  const files = [upload('old.png', 'm0'), upload('a.png', 'm1'), upload('b.html', 'm1'), upload('c.zip', 'm1')];
  await show({ ...HANDOFF, videoChoice: 'slides' }, files);
  await page.getByRole('button', { name: /^Video from slides/ }).click();
  await expect.element(page.getByTestId('video-flow')).toBeVisible();
  expect(chatApi.videoChoice).toHaveBeenCalledWith('t', 'm2', 'slides');
  expect(flowOf('t')).toMatchObject({ brief: 'A film', sources: [{ path: 'w/a.png' }, { path: 'w/b.html' }] });
});

test('a choice that fails leaves both kinds there', async () => {
  chatApi.videoChoice = () => Promise.reject(new Error('gone'));
  const onHandoff = await show({ ...HANDOFF, videoChoice: 'explainer' });
  const first = page.getByTestId('video-kinds').getByRole('button').first();
  await first.click();
  // After the rejection the button must work again, so that the person can retry.
  await expect.element(first).toBeEnabled();
  expect(onHandoff).not.toHaveBeenCalled();
});

test('a film that is asked for while another is made waits, and is begun afterwards', async () => {
  const [first, second] = ['Quay', 'Fair'].map((title) => ({ ...HANDOFF, title, videoFromAsk: true as const }));
  handOverVideo('t', first!, 'w', FILMS);
  // Set by hand, since only the step 'making' sends the next handoff to the waiting ones instead
  // of beginning it.
  videoFlows.set(new Map([['t', { ...flowOf('t')!, step: 'making' }]]));
  handOverVideo('t', second!, 'w', FILMS);
  const messages = [{ ...answer(first!), id: 'm1' }, answer(second!)];
  // Quay's film is recorded on 'm2', the message that asked for Fair, and must not pass for
  // Fair's.
  const film = { ...upload('Quay.mp4', 'm2'), kind: 'file', fileKind: 'video' } as ChatArtifact;
  const thread = { id: 't', messages, artifacts: [film] };
  expect(offeredHandoff(thread, false)?.handoff.title).toBe('Fair');
  videoFlows.set(new Map());
  // With no flow in the way this one begins and is noted as begun, which ends the offer though no
  // film of it exists yet.
  handOverVideo('t', second!, 'w', FILMS);
  expect(offeredHandoff(thread, false)).toBe(null);
});

test('a film that nobody has begun yet is offered, until it is there', async () => {
  // Without `videoChoice` the slot offers the resume button, and the named paths are used in place
  // of attachments.
  await show({ ...HANDOFF, videoFrom: { paths: ['w/Fair.html'] } });
  await page.getByTestId('video-resume').click();
  expect(flowOf('t')!.sources.map(({ path }) => path)).toEqual(['w/Fair.html']);
  // An open flow hides the button by itself; closing it first leaves the film on 'm2' as the
  // reason why the button is gone.
  videoFlows.set(new Map());
  const film = { ...upload('Fair.mp4', 'm2'), kind: 'file', fileKind: 'video' } as ChatArtifact;
  chat.update((now) => ({ ...now, open: { ...now.open!, artifacts: [film] } }));
  await expect.poll(() => page.getByTestId('video-resume').query()).toBeNull();
});

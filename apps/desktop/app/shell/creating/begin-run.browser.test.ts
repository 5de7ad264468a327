// What the run log has of somebody who leaves at the first question.
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ChatCreateRequest } from '../../chat/create-request.ts';
import { session } from '../../core/session/session.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { aiRunning } from '../ai-runs/run-status.ts';
import { onStartCreate } from './chat-create.ts';
import { composerCreate } from './composer-create.ts';
import { createInDrive } from './drive-create.ts';
import { cancelIntake } from './end-create-flow.ts';
import { intake } from './flow/intake.ts';
import { sendRequest } from './panel/send-request.ts';

const START = location.href;
const CHAT: ChatCreateRequest = {
  request: 'A talk',
  title: 'Talk',
  materialIds: [],
  outputType: 'presentation',
  source: 'chat',
  threadId: 'thread123',
};

/**
 * One entry for each batch of events that is posted, with only the last event of the batch as its
 * end. An attempt that was never closed shows another event there, or no entry at all.
 */
let told: { flow: string; surface: string; end: unknown }[];

beforeEach(() => {
  told = [];
  // Nothing reaches a server: any other address gets an empty object, so the doors run on without
  // real answers.
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    if (address.endsWith('/create-flows/events')) {
      const { session, events } = JSON.parse(body as string);
      told.push({ flow: session.flow, surface: session.client.surface, end: events.at(-1) });
    }
    return Response.json({});
  });
  // With a workspace set, the intake doesn't ask for one, and "ws" is the folder that the composer
  // builds in.
  activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Ws' } as WorkspaceSummary);
  session.set({ user: { id: 'u', displayName: null, email: null, isGuest: false }, authChecked: true });
});
afterEach(() => {
  cancelIntake();
  // A door can push a step onto the address, which would otherwise carry over into the next test.
  history.replaceState(null, '', START);
  vi.unstubAllGlobals();
});

// The form row shows the path: intakeOf puts "form" into visualFormat, beginAskedRun reads it
// there, and shapeFor turns it into a contentIntent, from which the flow is named.
it.each<[flow: string, surface: string, ask: () => void]>([
  ['deck-ai', 'app', () => composerCreate('A talk', { format: 'presentation' })],
  ['form-ai', 'app', () => composerCreate('A form', { format: 'form' })],
  ['infographic-ai', 'app', () => composerCreate('A chart', { format: 'infographic' })],
  ['video-ai', 'composer-chip', () => composerCreate('A film', { kind: 'video' })],
  ['video-ai', 'drive', () => createInDrive('video-ai', 'ws/A', { initialPrompt: 'A film' })],
  ['deck-ai', 'chat', () => onStartCreate(CHAT)],
  ['ai-edit-page', 'chat', () => onStartCreate({ ...CHAT, into: { kind: 'page', path: 'ws/A/a.html' } })],
  ['doc-ai', 'app', () => void sendRequest({ folderPath: 'ws/A', visualFormat: 'document' }, 'A plan')],
])('%s from the %s', async (flow, surface, ask) => {
  ask();
  // The doors go on asynchronously. Cancelling before the prompt is there would come before the
  // attempt has begun.
  await expect.poll(() => intake.get().prompt).toBeTruthy();
  cancelIntake();
  const end = { type: 'end', kind: 'abandoned', payload: { step: null, reason: 'cancel' } };
  // The array must match in length too, so a second attempt or a second end fails the row.
  await expect.poll(() => told).toMatchObject([{ flow, surface, end }]);
});

it('questions about something new don’t end what is being made behind them', async () => {
  composerCreate('A talk', { format: 'presentation' });
  await expect.poll(() => intake.get().prompt).toBe('A talk');
  // Set only once the first attempt has begun: from here beginAskedRun returns early, and the
  // second request neither starts an attempt nor closes the first.
  aiRunning.set({ active: true, status: '' });
  composerCreate('A plan');
  await expect.poll(() => intake.get().prompt).toBe('A plan');
  expect(told).toEqual([]);
  aiRunning.set({ active: false, status: '' });
});

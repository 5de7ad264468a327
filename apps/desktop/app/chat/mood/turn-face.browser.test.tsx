/*
 * Follows one answer through the real stores and the rendered face. The test writes a turn as the
 * service's events would leave it and waits until the matching prop can be seen. At the end the
 * finished turn and its stored message share an id, which lets the smile outlast the turn's work
 * for a moment.
 */
import { afterEach, expect, test } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import type { ChatArtifact, ChatMessage } from '#shared/chat/chat-thread.ts';
import { chat, setTurn } from '../store/chat-store.ts';
import { newTurn } from '../store/turn.ts';
import { TurnFace } from './turn-face.tsx';

afterEach(async () => {
  await cleanup();
  setTurn('t', null);
  chat.update((now) => ({ ...now, open: null }));
});

/**
 * A part that isn't drawn gives NaN, which is not above 0.5 and so counts as hidden.
 */
const isShown = (part: string) => Number(document.querySelector<SVGElement>(part)?.style.opacity) > 0.5;
const holds = (kind: string) => isShown(`[data-prop="${kind}"]`);

test('the face searches, writes and is proud of what the answer has made, and then it rests', async () => {
  const artifact = { id: 'a', kind: 'file', messageId: 'answer' } as ChatArtifact;
  const answer = { id: 'answer', role: 'assistant', content: 'Here it is.' } as ChatMessage;
  chat.update((now) => ({ ...now, currentId: 't', open: { id: 't', messages: [], artifacts: [] } }));
  await render(<TurnFace turnKey="t" isBuilding={false} hasFailed={false} />);
  const turn = { ...newTurn({ content: 'Find it', replyTo: null, at: '' }, []), turnId: 'answer' };

  setTurn('t', { ...turn, activity: { kind: 'search', at: Date.now() } });
  await expect.poll(() => holds('lens')).toBe(true);
  setTurn('t', { ...turn, text: 'Here' });
  await expect.poll(() => holds('pen')).toBe(true);
  expect(holds('lens')).toBe(false);

  setTurn('t', { ...turn, text: 'Here it is.', artifacts: [artifact], done: true });
  // The thread keeps its id while its artifacts go from none to one, so the face counts one thing
  // made since it was opened.
  chat.update((now) => ({ ...now, open: { id: 't', messages: [answer], artifacts: [artifact] } }));
  await expect.poll(() => holds('sparks')).toBe(true);
  expect(isShown('.zam-smile path')).toBe(true);
  await expect.poll(() => isShown('.zam-smile path')).toBe(false);
});

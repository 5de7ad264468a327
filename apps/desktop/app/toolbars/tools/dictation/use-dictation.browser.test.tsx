/*
 * Runs the dictation hook in a real browser against a fake recognizer and a fake editor frame, and
 * checks which words reach the page. `dictate` sets up frame, page and hook and starts listening;
 * the tests then speak through `listening` and read what was sent with `written`. They cover the
 * moments when words could get lost, doubled or land in the wrong page: closing the bar, leaving
 * the page and words that arrive late.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import type { SpeechHeard, SpeechRecognizer } from '../../../core/ai/device-speech.ts';
import { currentNotices } from '../../../core/kit/notices/notices.ts';
import { type FrameTarget, setEditorFrame } from '../../../editor/frame/frame-target.ts';
import { setOpenedPage } from '../../../editor/frame/page-opening.ts';
import { flushEditorWriting } from '../../../editor/reports/writing-flush.ts';
import { useDictation } from './use-dictation.ts';

let listening: Recognizer;

/** Stands in for the browser's: it tells its last words when it is stopped. */
class Recognizer implements SpeechRecognizer {
  lang = '';
  continuous = false;
  interimResults = false;
  onresult: SpeechRecognizer['onresult'] = null;
  onerror: SpeechRecognizer['onerror'] = null;
  onend: SpeechRecognizer['onend'] = null;
  start(): void {
    // The hook creates the recognizer itself, so this is how a test gets hold of it.
    listening = this;
  }
  hear(transcript: string, isFinal: boolean): void {
    this.onresult?.({ resultIndex: 0, results: [Object.assign([{ transcript }], { isFinal })] } as SpeechHeard);
  }
  stop(): void {
    // The timer lets the last words arrive after `stop` has returned, and so after the hook is
    // gone.
    setTimeout(() => {
      this.hear('last words', true);
      this.onend?.();
    });
  }
  abort(): void {
    setTimeout(() => this.onend?.());
  }
}

// Frame, page and globals outlive a test and would leak into the next one.
afterEach(() => {
  setEditorFrame(null);
  setOpenedPage(null);
  vi.unstubAllGlobals();
});

async function dictate() {
  vi.stubGlobal('SpeechRecognition', Recognizer);
  const send = vi.fn();
  const frame = Object.assign(document.createElement('iframe'), { send, isReady: true }) as FrameTarget;
  document.body.append(frame);
  setEditorFrame(frame);
  setOpenedPage({ filePath: 'a.html', text: () => '' });
  const hook = await renderHook(() => useDictation('en-US'));
  await hook.act(() => hook.result.current.start());
  // The text of the first command in each toolbar action, in the order sent.
  const written = () =>
    send.mock.calls
      .filter(([channel]) => channel === 'toolbar:action')
      .map(([, { value }]) => JSON.parse(value)[0].text);
  return { hook, written };
}

test('whoever closes the bar in the middle of a sentence has written it', async () => {
  const { hook, written } = await dictate();
  listening.hear('first', true);
  await hook.unmount();
  // Polled, because the last words come from a timer after the unmount.
  await expect.poll(written).toEqual(['first', 'last words']);
});

test('words that the browser never settles are written when it stops listening; none go into another page', async () => {
  const { hook, written } = await dictate();
  await hook.act(() => {
    listening.hear('nearly', false);
    // Listening ends without a final result, so the unsettled words are all there is to write.
    listening.onend?.();
  });
  expect(written()).toEqual(['nearly']);
  setOpenedPage({ filePath: 'b.html', text: () => '' });
  await hook.unmount();
  listening.hear('late', true);
  expect(written()).toEqual(['nearly']);
});

test('whoever leaves the page in the middle of a sentence has written it, once', async () => {
  const { hook, written } = await dictate();
  listening.hear('half a sen', false);
  // What is being written into a cell may wait while the person looks at something else; so may this.
  void flushEditorWriting(undefined, 0, true);
  expect(written()).toEqual([]);
  // Not awaited: the unfinished words must be sent before the page is closed in the next line.
  void flushEditorWriting();
  setOpenedPage(null);
  // The settled form of a sentence that was already written must not be written again.
  listening.hear('half a sentence', true);
  await hook.unmount();
  expect(written()).toEqual(['half a sen']);
});

test('a page is left once what was said last has been understood', async () => {
  const { written } = await dictate();
  // Here the flush is awaited, which gives the recognizer time to deliver its last words while the
  // page is still open.
  await flushEditorWriting(undefined, 100);
  setOpenedPage(null);
  expect(written()).toEqual(['last words']);
});

test('what is written down only after the page was left can be had', async () => {
  const { hook, written } = await dictate();
  setOpenedPage({ filePath: 'b.html', text: () => '' });
  await hook.unmount();
  // The words belong to a.html but b.html is open, so they are offered in a notice instead, whose
  // action copies them.
  const offered = () => currentNotices().toasts.find(({ message }) => message.includes('last words'));
  await expect.poll(offered).toBeDefined();
  expect(written()).toEqual([]);
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  offered()!.action!.onClick();
  await expect.poll(() => writeText.mock.calls).toEqual([['last words']]);
  writeText.mockRestore();
});

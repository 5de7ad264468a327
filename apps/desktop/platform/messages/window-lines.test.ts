/*
 * Runs the page's openLine against the main process's WindowLines in one process, on fake timers.
 * Wire takes the place of the global WebSocket: its constructor does the handshake through
 * lines.admit, and its far side is the socket that PageLine gets. Messages, openings and retries
 * hang on timers, so a test has to advance the clock before anything crosses. The array wires
 * holds the sockets in the order in which they were made, so wires[1] is the first one after a
 * drop.
 */
import { EventEmitter } from 'node:events';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { WebSocket as ServerSocket } from 'ws';
import { WINDOW_CHANNELS } from '#shared/shell/window-channels.ts';
import { PageContents } from '../windows/page-contents.ts';
import { ChannelAnswers } from './channel-answers.ts';
import { type ClientLine, openLine } from './line-client.ts';
import { WindowLines } from './window-lines.ts';

// Both ends of the line, joined by a wire that a test can cut.

const ORIGIN = 'http://app';
let answers: ChannelAnswers;
let lines: WindowLines;
let contents: PageContents;
let wires: Wire[];

class Wire {
  onmessage: (message: { data: string }) => void = () => {};
  onclose: () => void = () => {};
  readonly far = Object.assign(new EventEmitter(), {
    send: (data: string) => this.#carry(() => this.onmessage({ data })),
    close: () => this.cut(),
  });
  #isCut = false;

  constructor(url: string) {
    wires.push(this);
    const line = lines.admit(new URL(url).searchParams, ORIGIN);
    // Opening waits for a timer because connect sets onmessage and onclose only after the
    // constructor returns. A refused handshake looks to the page like a drop.
    setTimeout(() => (line ? line.open(this.far as unknown as ServerSocket) : this.cut()));
  }

  send(data: string): void {
    this.#carry(() => this.far.emit('message', data));
  }

  close(): void {
    this.cut();
  }

  /**
   * 1006 stands for a socket that broke without a goodbye. PageLine hears the code and keeps the
   * line for a return; the page's end only learns that it closed.
   */
  cut(code = 1006): void {
    if (this.#isCut) return;
    this.#isCut = true;
    this.far.emit('close', code);
    this.onclose();
  }

  #carry(deliver: () => void): void {
    // The cut is looked up at delivery, so what is under way when the wire is cut gets lost.
    setTimeout(() => this.#isCut || deliver());
  }
}

beforeEach(() => {
  vi.useFakeTimers();
  wires = [];
  answers = new ChannelAnswers();
  lines = new WindowLines(answers);
  contents = new PageContents('local', `${ORIGIN}/`, null);
  vi.stubGlobal('WebSocket', Wire);
  vi.stubGlobal('location', { host: 'app' });
  vi.stubGlobal('addEventListener', () => {});
  // hasFocus differs from the unfocused look that openLine starts with, so the page reports its
  // focus as soon as the line opens.
  vi.stubGlobal('document', { hasFocus: () => true, visibilityState: 'visible', addEventListener() {} });
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

function openPage(): ClientLine {
  const page = { origin: ORIGIN, url: `${ORIGIN}/`, contents, channels: WINDOW_CHANNELS.local };
  return openLine('/line', lines.ticketFor(page), {});
}

test('a question that is being answered while the line drops is answered once, when it is back', async () => {
  let finish = (_value: string) => {};
  const asked = vi.fn(() => new Promise((resolve) => (finish = resolve)));
  answers.handle('local-ws:status', asked);
  const line = openPage();
  const answer = line.invoke('local-ws:status');
  await vi.advanceTimersByTimeAsync(10);
  wires[0]!.cut();
  // The answer finds no socket and waits in the line's unsent list. The page returns after 100 ms
  // with its token and asks question 1 again, but the kept answer arrives first. The failure that
  // the repeated question then earns finds nobody waiting.
  finish('done');
  await vi.advanceTimersByTimeAsync(1000);
  expect(await answer).toBe('done');
  expect([asked.mock.calls.length, wires.length]).toEqual([1, 2]);
});

test('events wait for the page, and every tab of a plain browser hears them', async () => {
  contents.send('local-ws:exited', 'early');
  const heard: unknown[] = [];
  for (const tab of ['a', 'b']) openPage().on('local-ws:exited', (id) => heard.push(`${tab} ${id}`));
  await vi.advanceTimersByTimeAsync(10);
  contents.send('local-ws:exited', 'w1');
  contents.send('menu:save');
  await vi.advanceTimersByTimeAsync(10);
  expect(heard).toEqual(['a early', 'a w1', 'b w1']);
  expect(contents.isFocused()).toBe(true);
});

test('a page uses the channels of its host only', async () => {
  answers.handle('fs:deleteItem', () => 'deleted');
  const line = openPage();
  // The expectation is attached before the clock moves, so the rejection has a handler when it
  // comes.
  const answer = expect(line.invoke('fs:deleteItem', '/')).rejects.toThrow(
    'Unknown IPC channel: fs:deleteItem',
  );
  await vi.advanceTimersByTimeAsync(10);
  await answer;
});

test('a ticket works once and at its own address; after a minute alone a page gives up', async () => {
  const page = { origin: ORIGIN, url: `${ORIGIN}/`, contents, channels: WINDOW_CHANNELS.local };
  const ticket = new URLSearchParams({ ticket: lines.ticketFor(page) });
  // A wrong origin doesn't use the ticket up, which is why the next line still gets in.
  expect(lines.admit(ticket, 'http://d-1')).toBeNull();
  expect(lines.admit(ticket, ORIGIN)).not.toBeNull();
  expect(lines.admit(ticket, ORIGIN)).toBeNull();

  const lost = openLine('/line', 'unknown', {});
  const answer = expect(lost.invoke('local-ws:status')).rejects.toThrow('Lumivex is no longer running');
  // The retries wait 100, 200, 400, 800, 1600 and 3200 ms, then nine times 5000: about 51 seconds
  // until the sixteenth failure gives up.
  await vi.advanceTimersByTimeAsync(80_000);
  await answer;
});

test('whoever answers in the place of a program that has ended hears no question', async () => {
  const line = openPage();
  expect(line.isLost()).toBe(false);
  await vi.advanceTimersByTimeAsync(10);
  expect(line.isLost()).toBe(false);
  const heard: string[] = [];
  const open = (socket: ServerSocket) => {
    socket.on('message', (text) => heard.push(String(text)));
    socket.send(JSON.stringify({ token: 'theirs', driven: false, ticket: '' }));
  };
  // Each retry now meets a stranger whose greeting lacks the page's ticket. The page closes the
  // socket before it sends anything and doesn't reset its count of failures, so it gives up in the
  // end.
  vi.spyOn(lines, 'admit').mockReturnValue({ open } as unknown as ReturnType<typeof lines.admit>);
  wires[0]!.cut();
  const answer = expect(line.invoke('local-ws:status')).rejects.toThrow('Lumivex is no longer running');
  await vi.advanceTimersByTimeAsync(80_000);
  await answer;
  expect([heard, line.isLost()]).toEqual([[], true]);
});

test('a page that goes is told apart from a line that drops', async () => {
  const left = vi.fn();
  contents.on('left', left);
  openPage();
  await vi.advanceTimersByTimeAsync(10);
  wires[0]!.cut();
  await vi.advanceTimersByTimeAsync(1000);
  expect(left).not.toHaveBeenCalled();
  // 1001 is the code of a page that goes, the only one on which PageLine calls pageLeft.
  wires[1]!.cut(1001);
  expect(left).toHaveBeenCalledOnce();
});

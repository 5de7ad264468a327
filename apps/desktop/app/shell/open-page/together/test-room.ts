// For tests: the service's room of one page, and the lines of the people in it. A message is on its way for a while; one
// line keeps their order.
import * as Y from 'yjs';
import { FILE_AUTHORS, SHARED_TEXT } from '#shared/service/sync-events.ts';
import { splicesBetween } from '#shared/text/markup-splices.ts';
import { splice } from '../../../editor/sync/shared-text.ts';
import type { TestClock } from './test-clock.ts';

export class TestRoom {
  doc = new Y.Doc();
  readonly lines = new Set<TestLine>();

  open(text: string): void {
    this.doc = new Y.Doc();
    this.doc.getText(SHARED_TEXT).insert(0, text);
    this.doc.on('update', (update: Uint8Array, from: unknown) => {
      const change = { update: update.toBase64(), isFromFile: !from };
      for (const line of this.lines) if (line !== from) line.bring('yjs:update', change);
    });
  }

  get text(): string {
    return this.doc.getText(SHARED_TEXT).toString();
  }

  /** Another program has written the page's file, or a version is brought back. */
  changeFile(now: string): void {
    const file = new Y.Doc();
    file.clientID = FILE_AUTHORS + this.lines.size;
    Y.applyUpdate(file, Y.encodeStateAsUpdate(this.doc));
    const known = Y.encodeStateVector(file);
    splice(file.getText(SHARED_TEXT), splicesBetween(this.text, now));
    Y.applyUpdate(this.doc, Y.encodeStateAsUpdate(file, known));
  }

  take(line: TestLine, event: string, payload: { update: string }, stored?: () => void): void {
    if (event === 'page:join') {
      this.lines.add(line);
      line.bring('yjs:sync', { update: Y.encodeStateAsUpdate(this.doc).toBase64() });
    } else if (event === 'page:leave') {
      this.lines.delete(line);
    } else if (event === 'yjs:update') {
      Y.applyUpdate(this.doc, Uint8Array.fromBase64(payload.update), line);
      if (stored) line.carry('in', stored);
    } else if (event === 'page:operation') {
      for (const other of this.lines) if (other !== line) other.bring(event, payload);
    }
  }
}

export class TestLine {
  connected = false;
  /** How long the next message takes. */
  delay: () => number = () => 0;
  readonly #room: TestRoom;
  readonly #clock: TestClock;
  readonly #hearers = new Map<string, ((payload?: unknown) => void)[]>();
  readonly #lastAt = { in: 0, out: 0 };
  #isCut = false;
  /** Grows whenever the line is cut. */
  #stay = 0;

  constructor(room: TestRoom, clock: TestClock) {
    this.#room = room;
    this.#clock = clock;
  }

  on(event: string, hear: (payload?: unknown) => void): this {
    this.#hearers.set(event, [...(this.#hearers.get(event) ?? []), hear]);
    return this;
  }

  emit(event: string, payload: { update: string }, stored?: () => void): this {
    this.carry('out', () => this.#room.take(this, event, payload, stored));
    return this;
  }

  /** Nothing gets through any more, also of what is on its way. The window finds out when the line is `lost`. */
  cut(): void {
    this.#stay++;
    this.#isCut = true;
    this.#room.lines.delete(this);
  }

  lose(): void {
    this.connected = false;
    this.#tell('disconnect', 'ping timeout');
  }

  connect(): this {
    this.#isCut = false;
    this.connected = true;
    this.#tell('connect');
    return this;
  }

  disconnect(): this {
    return this;
  }

  bring(event: string, payload: unknown): void {
    this.carry('in', () => this.#tell(event, payload));
  }

  carry(way: 'in' | 'out', arrive: () => void): void {
    if (this.#isCut) return;
    const stay = this.#stay;
    const at = Math.max(this.#lastAt[way], this.#clock.now + this.delay());
    this.#lastAt[way] = at;
    this.#clock.after(at - this.#clock.now, () => stay === this.#stay && arrive());
  }

  #tell(event: string, payload?: unknown): void {
    for (const hear of this.#hearers.get(event) ?? []) hear(payload);
  }
}

// The page in a window, through all its reloads: what the main process holds on to.
//
// A driven window shows one page at a time, so a new page's line takes the place of the old one. A plain browser has
// no windows of ours: there, all tabs at one host are the same contents, and each of them hears every event.
import type { EventChannel } from '#shared/shell/channels.ts';
import { Hearers } from '../hearers.ts';
import {
  type Contents,
  type ContentsEvent,
  type ContentsReport,
  NoWindow,
  type Off,
  type Partition,
} from '../host.ts';
import type { PageLine } from '../messages/window-lines.ts';

/** What a driven window can do with its page. */
export interface PageDriver {
  run(script: string): Promise<unknown>;
  /** A JPEG of what it shows. */
  picture(): Promise<Uint8Array>;
}

const EVENTS_KEPT = 100;
const SAVING_TAKES_MS = 5000;
let lastId = 0;

export class PageContents implements Contents {
  readonly id = ++lastId;
  readonly partition: Partition;
  /** Null for tabs of a plain browser. */
  readonly driver: PageDriver | null;
  /** Which addresses the page may go to. */
  belongs: ((url: string) => boolean) | null = null;
  /** The page has told how it stands on the screen. */
  readonly looked = new Hearers<[]>();
  /** The page would go and waits for our word. `asks`: its own code wants to ask the person first. */
  readonly leaving = new Hearers<[asks: boolean]>();
  /** The page has done what `save` asked for. */
  readonly saved = new Hearers<[]>();
  #url: string;
  #alive = true;
  #focused = false;
  #shown = true;
  #lines = new Set<PageLine>();
  /** Events sent while a page was loading. */
  #early: { channel: EventChannel; args: unknown[] }[] = [];
  #hearers = new Map<ContentsEvent, Hearers<[about: ContentsReport]>>();

  constructor(partition: Partition, url: string, driver: PageDriver | null) {
    this.partition = partition;
    this.#url = url;
    this.driver = driver;
  }

  isAlive(): boolean {
    return this.#alive;
  }

  isFocused(): boolean {
    return this.#alive && this.#focused;
  }

  isShown(): boolean {
    return this.#alive && this.#shown;
  }

  url(): string {
    return this.#url;
  }

  send(channel: EventChannel, ...args: unknown[]): void {
    if (!this.#alive) throw new Error('The page is gone');
    for (const line of this.#lines) line.sendEvent(channel, args);
    if (this.#lines.size > 0) return;
    this.#early.push({ channel, args });
    if (this.#early.length > EVENTS_KEPT) this.#early.shift();
  }

  async run<T>(script: string): Promise<T> {
    if (!this.driver) throw new NoWindow();
    if (!this.#alive) throw new Error('The page is gone');
    return (await this.driver.run(script)) as T;
  }

  async picture(): Promise<Uint8Array> {
    if (!this.driver) throw new NoWindow();
    if (!this.#alive) throw new Error('The page is gone');
    return this.driver.picture();
  }

  keepFromLeaving(belongs: (url: string) => boolean): void {
    this.belongs = belongs;
  }

  on(event: ContentsEvent, hear: (about: ContentsReport) => void): Off {
    if (!this.#hearers.has(event)) this.#hearers.set(event, new Hearers());
    return this.#hearers.get(event)!.add(hear);
  }

  isHeard(event: ContentsEvent): boolean {
    return (this.#hearers.get(event)?.size ?? 0) > 0;
  }

  // What the host tells it

  happened(event: ContentsEvent, about: Partial<ContentsReport> = {}): void {
    if (event === 'gone') {
      if (!this.#alive) return;
      this.#alive = false;
      for (const line of this.#lines) line.close();
      this.#lines.clear();
    }
    this.#hearers.get(event)?.tell({ url: this.#url, ...about });
  }

  wentTo(url: string): void {
    this.#url = url;
  }

  looks(focused: boolean, shown: boolean): void {
    this.#focused = focused;
    this.#shown = shown;
    this.looked.tell();
  }

  /** Resolves when the page holds nothing unsaved, or can't say so in time. */
  save(): Promise<void> {
    return new Promise((resolve) => {
      const ends = [this.saved.add(end), this.on('gone', end)];
      const late = setTimeout(end, SAVING_TAKES_MS);
      function end(): void {
        clearTimeout(late);
        for (const off of ends) off();
        resolve();
      }
      if (![...this.#lines].some((line) => line.askToSave())) end();
    });
  }

  lineOpened(line: PageLine): void {
    if (this.driver) {
      const others = [...this.#lines].filter((old) => old !== line);
      for (const old of others) old.close();
      this.#lines.clear();
      if (others.length > 0) this.happened('left');
    }
    this.#lines.add(line);
    for (const { channel, args } of this.#early.splice(0)) line.sendEvent(channel, args);
  }

  lineEnded(line: PageLine): void {
    if (!this.#lines.delete(line)) return;
    if (this.#lines.size === 0) this.#focused = false;
    this.pageLeft();
  }

  /** A line has closed for good. */
  pageLeft(): void {
    if (this.#alive && ![...this.#lines].some((line) => line.isOpen())) this.happened('left');
  }
}

// A window's page that would leave first stays: when the window is being closed, or the page loads again, it saves
// before it goes; to another address it may go at once. The browser asks us "leave?" without saying which of these it
// is, but it announces each navigation just before.
import type { Off } from '../host.ts';
import type { BrowserPipe, Told } from './browser-pipe.ts';
import type { PageContents } from './page-contents.ts';

export interface LeavingAnswers {
  mayLeave(accept: boolean): void;
  /** Both wait until the page has saved. */
  close(): void;
  reload(): void;
}

export class LeavingPage {
  readonly #contents: PageContents;
  readonly #answers: LeavingAnswers;
  #navigation: 'reload' | 'elsewhere' | null = null;
  /** What the browser's question and the page's own word have told so far; they come on two roads, in any order. */
  #question: 'close' | 'reload' | 'elsewhere' | null = null;
  #pageAsks: boolean | null = null;

  constructor(contents: PageContents, answers: LeavingAnswers) {
    this.#contents = contents;
    this.#answers = answers;
  }

  follow(pipe: BrowserPipe, session: string, frame: string): Off {
    const on = (event: string, hear: (about: Told) => void): Off =>
      pipe.on(event, (about, from) => {
        if (from === session && (about.frameId ?? about.frame?.id) === frame) hear(about);
      });
    const arrived = (): void => {
      this.#navigation = null;
    };
    const offs = [
      on('Page.frameRequestedNavigation', ({ reason }) => {
        this.#navigation = reason === 'reload' ? 'reload' : 'elsewhere';
      }),
      on('Page.frameStartedNavigating', ({ navigationType }) => {
        if (/sameDocument/i.test(navigationType)) return;
        this.#navigation = /^reload/.test(navigationType) ? 'reload' : 'elsewhere';
      }),
      ...ARRIVALS.map((event) => on(event, arrived)),
      on('Page.javascriptDialogOpening', ({ type }) => {
        if (type !== 'beforeunload') return;
        this.#question = this.#navigation ?? 'close';
        this.#answer();
      }),
      on('Page.javascriptDialogClosed', () => {
        this.#question = null;
        this.#pageAsks = null;
        arrived();
      }),
      this.#contents.leaving.add((asks) => {
        this.#pageAsks = asks;
        this.#answer();
      }),
    ];
    return () => offs.forEach((off) => void off());
  }

  #answer(): void {
    if (this.#question === null || this.#pageAsks === null) return;
    const question = this.#question;
    const asks = this.#pageAsks;
    this.#question = null;
    this.#pageAsks = null;
    // The browser's question stays on the screen: the person answers it.
    if (question === 'elsewhere' && asks) return;
    this.#answers.mayLeave(question === 'elsewhere');
    if (question === 'close') this.#answers.close();
    if (question === 'reload') this.#answers.reload();
  }
}

const ARRIVALS = [
  'Page.frameNavigated',
  'Page.frameStoppedLoading',
  'Page.frameClearedScheduledNavigation',
  'Page.navigatedWithinDocument',
];

// A window's page that would leave first stays: then either the window is being closed, and the page saves before it
// goes, or the page goes elsewhere, which it may do at once. The browser asks us "leave?" without saying which of the
// two it is, but it announces each navigation just before.
import type { Off } from '../host.ts';
import type { BrowserPipe, Told } from './browser-pipe.ts';
import type { PageContents } from './page-contents.ts';

export interface LeavingAnswers {
  mayLeave(accept: boolean): void;
  /** Closes the window once its page has saved. */
  close(): void;
}

export class LeavingPage {
  readonly #contents: PageContents;
  readonly #answers: LeavingAnswers;
  #goesElsewhere = false;
  /** What the browser's question and the page's own word have told so far; they come on two roads, in any order. */
  #question: 'closing' | 'going elsewhere' | null = null;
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
      this.#goesElsewhere = false;
    };
    const offs = [
      on('Page.frameRequestedNavigation', () => (this.#goesElsewhere = true)),
      on('Page.frameStartedNavigating', ({ navigationType }) => {
        if (!/sameDocument/i.test(navigationType)) this.#goesElsewhere = true;
      }),
      ...ARRIVALS.map((event) => on(event, arrived)),
      on('Page.javascriptDialogOpening', ({ type }) => {
        if (type !== 'beforeunload') return;
        this.#question = this.#goesElsewhere ? 'going elsewhere' : 'closing';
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
    const isClosing = this.#question === 'closing';
    const asks = this.#pageAsks;
    this.#question = null;
    this.#pageAsks = null;
    // The browser's question stays on the screen: the person answers it.
    if (!isClosing && asks) return;
    this.#answers.mayLeave(!isClosing);
    if (isClosing) this.#answers.close();
  }
}

const ARRIVALS = [
  'Page.frameNavigated',
  'Page.frameStoppedLoading',
  'Page.frameClearedScheduledNavigation',
  'Page.navigatedWithinDocument',
];

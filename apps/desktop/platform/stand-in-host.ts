// A host for tests, all in memory: windows are records, the person's answers are given beforehand, and what the main
// process asked for can be read afterwards. A test plays the pages with `invoke`, `tell` and `fetch`.
import { Hearers } from './hearers.ts';
import type {
  AnswerRequest,
  AppWindow,
  Contents,
  ContentsEvent,
  ContentsReport,
  DesktopHost,
  Forward,
  HiddenPage,
  HiddenPageOptions,
  Partition,
  PathRequest,
  Question,
  RequestFilter,
  Sender,
  ServedHost,
  WindowOptions,
} from './host.ts';

export interface StandInHost extends DesktopHost {
  readonly windows: StandInWindow[];
  /** Asks a channel as a page would. `topFrame` is true unless said otherwise. */
  invoke(from: StandInContents | Sender, channel: string, ...args: unknown[]): Promise<unknown>;
  tell(from: StandInContents | Sender, channel: string, ...args: unknown[]): void;
  /** Requests an address of a served host, as the browser does for `destination`. */
  fetch(url: string, init?: RequestInit & { destination?: string }): Promise<Response | Forward>;
  readonly filters: { partition: Partition; filter: RequestFilter }[];

  /** The person's next answers, first one first. Without any, questions get their standard answer, pickers nothing. */
  readonly answers: { ask: number[]; pickPaths: string[][] };
  readonly asked: (Question | PathRequest)[];

  /** What went to the system browser and to the trash. */
  readonly opened: string[];
  readonly trashed: string[];
  online: boolean;
  /** Set it to hand out hidden pages; without it they fail to open. */
  hiddenPage?: (options: HiddenPageOptions) => Promise<HiddenPage>;

  /** A second start brings an address. */
  openAddress(url: string): void;
  hasQuit: boolean;
}

export interface StandInWindow extends AppWindow {
  readonly options: WindowOptions;
  readonly contents: StandInContents;
}

export interface StandInContents extends Contents {
  /** Each event that the page was sent, as its channel and arguments. */
  readonly sent: unknown[][];
  focused: boolean;
  /** Answers the scripts that the main process runs in the page. */
  answerScript: (script: string) => unknown;
  /** Plays an event of the page. */
  happen(event: ContentsEvent, about?: Partial<ContentsReport>): void;
}

export function standInHost(app: Partial<DesktopHost['app']> = {}): StandInHost {
  const handlers = new Map<string, (from: Sender, ...args: unknown[]) => unknown>();
  const listeners = new Map<string, Hearers<[from: Sender, ...args: unknown[]]>>();
  const served: { host: ServedHost; answer: AnswerRequest }[] = [];
  const openedAddress = new Hearers<[url: string]>();
  const quitting = new Hearers<[]>();
  const quitTasks = new Set<() => Promise<void>>();

  const host: StandInHost = {
    app: { userData: '', resources: '', version: '0.0.0', locale: 'en', packaged: false, ...app },
    windows: [],
    filters: [],
    answers: { ask: [], pickPaths: [] },
    asked: [],
    opened: [],
    trashed: [],
    online: true,
    hasQuit: false,

    quit() {
      if (host.hasQuit) return;
      host.hasQuit = true;
      void Promise.allSettled([...quitTasks].map((task) => task())).then(() => quitting.tell());
    },
    onOpenedAddress: (hear) => openedAddress.add(hear),
    beforeQuit(task) {
      quitTasks.add(task);
      return () => void quitTasks.delete(task);
    },
    onQuit: (hear) => quitting.add(hear),
    openAddress: (url) => openedAddress.tell(url),

    async openWindow(options) {
      const window = standInWindow(options, host.windows.length + 1);
      host.windows.push(window);
      return window;
    },

    handle(channel, answer) {
      if (handlers.has(channel)) throw new Error(`The channel ${channel} already has an answer`);
      handlers.set(channel, answer);
    },
    listen(channel, hear) {
      if (!listeners.has(channel)) listeners.set(channel, new Hearers());
      listeners.get(channel)!.add(hear);
    },
    async invoke(from, channel, ...args) {
      const answer = handlers.get(channel);
      if (!answer) throw new Error(`Nobody answers ${channel}`);
      return answer(senderOf(from), ...args);
    },
    tell(from, channel, ...args) {
      listeners.get(channel)?.tell(senderOf(from), ...args);
    },

    serveHost: (served_, answer) => void served.push({ host: served_, answer }),
    filterRequests: (partition, filter) => void host.filters.push({ partition, filter }),
    async fetch(url, { destination = 'empty', ...init } = {}) {
      const { hostname } = new URL(url);
      const found = served.find((one) => one.host.is(hostname));
      if (!found) throw new Error(`Nobody serves ${hostname}`);
      return found.answer(new Request(url, init), { host: hostname, destination });
    },

    async ask(_over, question) {
      host.asked.push(question);
      return host.answers.ask.shift() ?? question.standard;
    },
    async pickPaths(_over, request) {
      host.asked.push(request);
      return host.answers.pickPaths.shift() ?? [];
    },

    openInBrowser: async (url) => void host.opened.push(url),
    openFile: async (path) => void host.opened.push(path),
    showInFolder: async (path) => void host.opened.push(path),
    moveToTrash: async (path) => void host.trashed.push(path),
    secrets: {
      available: async () => true,
      seal: async (text) => new TextEncoder().encode(text).reverse(),
      open: async (sealed) => new TextDecoder().decode(sealed.slice().reverse()),
    },
    isOnline: () => host.online,
    async openHiddenPage(options) {
      if (!host.hiddenPage) throw new Error('This test has no hidden pages');
      return host.hiddenPage(options);
    },
  };
  return host;
}

function standInWindow(options: WindowOptions, id: number): StandInWindow {
  const hears = new Map<ContentsEvent, Hearers<[about: ContentsReport]>>();
  let alive = true;
  let shown = true;
  const contents: StandInContents = {
    id,
    partition: options.partition,
    sent: [],
    focused: false,
    answerScript: () => undefined,
    isAlive: () => alive,
    isFocused: () => alive && contents.focused,
    url: () => options.url,
    send(...message) {
      if (!alive) throw new Error('The page is gone');
      contents.sent.push(message);
    },
    run: async <T>(script: string) => contents.answerScript(script) as T,
    picture: async () => new Uint8Array([0xff, 0xd8, 0xff]),
    keepFromLeaving() {},
    on(event, hear) {
      if (!hears.has(event)) hears.set(event, new Hearers());
      return hears.get(event)!.add(hear);
    },
    happen(event, about = {}) {
      if (event === 'gone') alive = false;
      hears.get(event)?.tell({ url: options.url, ...about });
    },
  };
  return {
    options,
    contents,
    isShown: () => alive && shown,
    show: () => void (shown = true),
    hide: () => void (shown = false),
    close() {
      if (alive) contents.happen('gone');
    },
  };
}

function senderOf(from: StandInContents | Sender): Sender {
  return 'contents' in from ? from : { contents: from, topFrame: true };
}

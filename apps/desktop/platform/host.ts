// What the main process may ask of the computer it runs on: windows and the messages of their pages, the hosts
// that it serves, questions to the person, hidden pages. `start-host.ts` is the real one; tests use
// `stand-in-host.ts`, which keeps everything in memory.
//
// A plain browser tab at the printed address counts as a window too: it has messages and served pages. What only a
// window driven by this program can do fails there with `NoWindow`.

import type { EventChannel, EventChannels, InvokeChannel, SendChannel } from '#shared/shell/channels.ts';
import type { WindowChannels } from '#shared/shell/window-channels.ts';
import type { BridgeFacts } from '#shared/shell/window-ipc.ts';

/** Ends the listening that returned it. Calling it again does nothing. */
export type Off = () => void;

/** Where a window keeps its cookies and storage: the main window, the local workspace's view, or another site. */
export type Partition = 'cloud' | 'local' | 'outside';

export interface DesktopHost {
  readonly app: AppFacts;
  /** Ends the program: closes its windows, waits for the tasks of `beforeQuit`, leaves no process behind. */
  quit(): void;
  /** Hears each address that a second start of the program was given; the first start keeps running. */
  onOpenedAddress(hear: (url: string) => void): Off;
  /** The first quit waits until the task has ended, at most a few seconds. */
  beforeQuit(task: () => Promise<void>): Off;
  onQuit(hear: () => void): Off;

  /** Opens a window and resolves once its page is on its way. */
  openWindow(options: WindowOptions): Promise<AppWindow>;

  /**
   * Answers a channel's requests. A failure reaches the page as an error with the same message. Each channel has
   * one answer: a second one throws. What a page sends can be anything: look at it before you use it.
   */
  handle(channel: InvokeChannel, answer: (from: Sender, ...args: unknown[]) => unknown): void;
  /** Hears a channel's one-way messages. */
  listen(channel: SendChannel, hear: (from: Sender, ...args: unknown[]) => void): void;

  /** Answers the requests to the hosts that `is` accepts; the first one that accepts a host has it. */
  serveHost(options: ServedHost, answer: AnswerRequest): void;
  /** Sees the requests of a partition's pages, wherever they go. Filters run in the order they came. */
  filterRequests(partition: Partition, filter: RequestFilter): void;

  /** Asks a question and answers the number of the button; closing the question answers `standard`. */
  ask(over: AppWindow, question: Question): Promise<number>;
  /** Lets the person pick files and folders of this computer. Empty when they cancelled. */
  pickPaths(over: AppWindow, request: PathRequest): Promise<string[]>;

  openInBrowser(url: string): Promise<void>;
  /** In the system's own program. The system runs what can be run: look at the name first. */
  openFile(path: string): Promise<void>;
  showInFolder(path: string): Promise<void>;
  /** Moves a file or folder to the system's trash; fails when the system has none. */
  moveToTrash(path: string): Promise<void>;
  /** Small secrets, sealed with a key that the system keeps for this person. */
  readonly secrets: Secrets;
  isOnline(): boolean;

  /** A page that nobody sees, for printing and measuring. Close it when done. */
  openHiddenPage(options: HiddenPageOptions): Promise<HiddenPage>;
}

export interface AppFacts {
  /** The folder of the program's own settings, readable by its owner only. */
  userData: string;
  /** The folder that holds what was built: `app`, `static`, `bridges`. */
  resources: string;
  version: string;
  locale: string;
  packaged: boolean;
}

/** Thrown where a thing needs a window that this program drives, and there is none. */
export class NoWindow extends Error {
  override name = 'NoWindow';
  constructor() {
    super('No window');
  }
}

// Windows

export interface WindowOptions {
  url: string;
  partition: Partition;
  title?: string;
  width?: number;
  height?: number;
  /** Opens centred over this window. */
  over?: AppWindow;
}

export interface AppWindow {
  readonly contents: Contents;
  isShown(): boolean;
  /** Brings the window to the front, also when it was minimised. */
  show(): void;
  hide(): void;
  close(): void;
}

/** The page in a window, through all its reloads and navigations. */
export interface Contents {
  readonly id: number;
  readonly partition: Partition;
  isAlive(): boolean;
  isFocused(): boolean;
  url(): string;
  /** Sends an event to the page. Throws when the page is gone. */
  send<C extends EventChannel>(channel: C, ...args: Parameters<EventChannels[C]>): void;
  /** Runs a script in the page and answers its value. */
  run<T>(script: string): Promise<T>;
  /** A JPEG of what the window shows. Fails with `NoWindow` for a tab of a plain browser. */
  picture(): Promise<Uint8Array>;
  /**
   * Keeps the window on the addresses that `belongs` accepts. Going anywhere else, or opening a new window there,
   * is stopped and heard as "leaving".
   */
  keepFromLeaving(belongs: (url: string) => boolean): void;
  on(event: ContentsEvent, hear: (about: ContentsReport) => void): Off;
}

export type ContentsEvent =
  /** The window was closed. */
  | 'gone'
  | 'crashed'
  /** Its page has gone, and another one may come. Of tabs in a plain browser, the last one. */
  | 'left'
  /** The page wanted to go to `url`, which `keepFromLeaving` refused. */
  | 'leaving'
  | 'loaded'
  /** `code` is the browser's error number, negative as in its own list (-6: no such file). */
  | 'load-failed'
  /** A frame of the page begins to load `url`; never for a move inside the same document. */
  | 'frame-navigation'
  /** A download has ended at `file`. */
  | 'download';

export interface ContentsReport {
  url: string;
  frame?: FrameFacts;
  file?: string;
  code?: number;
}

export interface FrameFacts {
  /** The same number as long as the frame stands in its page. */
  id: number;
  name: string;
  /** Whether the frame stands directly in the window's page. */
  inTopFrame: boolean;
}

/** Who sent a message. Only a window's own page has a line to the main process, so `topFrame` is false in tests only. */
export interface Sender {
  contents: Contents;
  topFrame: boolean;
}

// Served hosts and requests

export interface ServedHost {
  /** Takes a host name without its port, in lower case. */
  is: (host: string) => boolean;
  /** Answers only pages of this program's own windows and tabs, and only their own requests: see `who-is-asking.ts`. */
  windowsOnly: boolean;
  /** The partition whose filters see the requests to this host. */
  partition: Partition;
  /** What runs in each page of a window before the page's own scripts. Hosts without it have no messages. */
  bridge?: () => Promise<BridgeScript>;
  /** The only channels that the pages of this host may use and hear. */
  channels?: WindowChannels;
}

/**
 * A bridge script is a classic script that finds one more constant in its scope, `lxLine` (a `WindowLine`). The page
 * can reach neither; it sees only what the script puts on its window.
 */
export interface BridgeScript {
  script: string;
  /** Given to the script as `lxLine.facts`. */
  facts?: BridgeFacts;
}

export type AnswerRequest = (request: Request, about: RequestFacts) => Promise<Response | Forward>;

export interface RequestFacts {
  /** The host name without its port, in lower case. */
  host: string;
  /** What the browser wants the answer for: "document", "iframe", "image", "empty" for a script's own request. */
  destination: string;
}

/** Sends the request on to this address and gives its answer to the page; sockets too. */
export interface Forward {
  forwardTo: string;
  /** Set on the request that goes on, over those that came. */
  headers?: Headers;
}

export interface RequestFilter {
  before?(request: {
    url: string;
    method: string;
    type: RequestType;
  }): 'cancel' | { redirect: string } | undefined;
  /** Sees the answers that came from forwarded requests, and may change `headers` in place. */
  received?(answer: { url: string; type: RequestType; contentsId: number; headers: Headers }): void;
}

export type RequestType =
  | 'page'
  | 'frame'
  | 'stylesheet'
  | 'script'
  | 'image'
  | 'font'
  | 'media'
  | 'object'
  | 'fetch'
  | 'socket'
  | 'other';

// Questions

export interface Question {
  message: string;
  detail?: string;
  buttons: string[];
  /** The number of the button that Enter and closing stand for. */
  standard: number;
}

export interface PathRequest {
  title: string;
  choose: 'file' | 'folder' | 'either' | 'save';
  several?: boolean;
  filters?: PathFilter[];
  /** Where to begin: a folder, or for "save" also a proposed file in it. */
  start?: string;
  canMakeFolder?: boolean;
}

export interface PathFilter {
  name: string;
  /** Without a dot; "*" for every file. */
  extensions: string[];
}

export interface Secrets {
  available(): Promise<boolean>;
  /** This system keeps no key: whoever starts the program has to give it the same one again. */
  isKeyGiven?(): Promise<boolean>;
  seal(text: string): Promise<Uint8Array>;
  open(sealed: Uint8Array): Promise<string>;
}

// Hidden pages

export interface HiddenPageOptions {
  width: number;
  height: number;
  /** Whether the page's own scripts run; they do when this is left out. */
  scripts?: boolean;
  /** Shares cookies and storage with the windows. */
  inWindowProfile?: boolean;
  reducedMotion?: boolean;
  /**
   * Gives the page its files; null refuses the request. Without it the page may reach the network. `range` is the header for
   * that part of a film or sound that the page wants next.
   */
  answer?: (url: string, range?: string) => Promise<Response | null>;
}

export interface HiddenPage {
  /** Resolves when the page has loaded; fails when it can't be. */
  load(page: { url: string } | { html: string; url?: string }): Promise<void>;
  /** Runs a routine in the page. It must not use anything from around it; `arg` and its answer are JSON. */
  run<A, T>(routine: (arg: A) => T | Promise<T>, arg: A): Promise<T>;
  /** Runs a script's text, as if the page had it last. */
  runScript(text: string): Promise<void>;
  setViewport(width: number, height: number): Promise<void>;
  /** How many errors the page's own scripts have thrown and not caught. */
  scriptErrors(): number;
  toPdf(options: PdfOptions): Promise<Uint8Array>;
  picture(options?: PictureOptions): Promise<Uint8Array>;
  close(): Promise<void>;
}

export interface PictureOptions {
  /** Of the first element that it names; of what the page's window shows when left out. */
  selector?: string;
  /** Of this part of the page instead, from its top left corner. */
  clip?: { x: number; y: number; width: number; height: number };
  /** The page is scrolled so that its window shows the whole part; on long pages this is much faster. */
  inView?: boolean;
  /** PNG when left out. */
  type?: 'png' | 'jpeg' | 'webp';
  /** Of a JPEG or WebP, up to 100. */
  quality?: number;
  /** In pixels; as wide as it is on the page when left out. */
  width?: number;
  /** Where nothing is painted, the picture is see-through. PNG and WebP only. */
  clear?: boolean;
}

export interface PdfOptions {
  landscape?: boolean;
  /** Colours and pictures behind text are printed too. */
  background?: boolean;
  /** In millimetres; A4 when left out. */
  page?: { width: number; height: number };
  /** In millimetres; none when left out. */
  margins?: { top: number; right: number; bottom: number; left: number };
  /** Uses the page size that the page's own styles ask for. */
  pageSizeFromStyles?: boolean;
  /** 0.1 to 2. */
  scale?: number;
  /** Markup for each page's margins. Elements of the classes "pageNumber" and "totalPages" get the numbers. */
  header?: string;
  footer?: string;
}

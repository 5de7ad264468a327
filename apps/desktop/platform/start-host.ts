// Starts the desktop host: takes the port, opens windows in a browser that it drives, and ends everything again.
//
// Without a screen or a browser there are no windows of our own. `openWindow` then prints the address to open in any
// browser, and all its tabs together are that window.
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { hasScreen, isOnline, moveToTrash, openFile, openInBrowser, showInFolder } from './computer.ts';
import { findBrowser } from './find-browser.ts';
import { Hearers } from './hearers.ts';
import { type AppWindow, type DesktopHost, NoWindow, type Partition, type WindowOptions } from './host.ts';
import { ChannelAnswers } from './messages/channel-answers.ts';
import { becomeOnlyProgram, HAND_OVER_PATH, type OnlyProgram, proofHeaders } from './one-program.ts';
import { Questions } from './questions/questions.ts';
import { keychainSecrets, takeGivenKey } from './secrets.ts';
import { cookieSeal } from './serving/cookie-seal.ts';
import { HostServer } from './serving/host-server.ts';
import { sendResponse } from './serving/web-messages.ts';
import { ONCE_PARAMETER } from './serving/who-is-asking.ts';
import { isPort, keepHostSettings, openUserData, readHostSettings, userDataFolder } from './user-data.ts';
import { DrivenBrowser, WINDOW_PATH } from './windows/driven-browser.ts';
import { HiddenPages } from './windows/hidden-pages.ts';
import { TabWindow } from './windows/tab-window.ts';

const TASKS_TAKE_MS = 8_000;
const LAST_ANSWERS_TAKE_MS = 3_000;

export interface HostOptions {
  /** The folder that holds what was built. */
  resources: string;
  version: string;
  /** What windows ask comes in English: answers it in the person's language, where that has the sentence. */
  inOwnWords?: (sentence: string, locale: string) => string;
  /** The folder that this start works on. The program that runs already may be at work on another one. */
  workspace?: string;
  env?: NodeJS.ProcessEnv;
  /** An address that this start was given. */
  opened?: string;
  /** The window that the program is going to open first: it is on its way while the program still loads. */
  firstWindow?: (port: number) => WindowOptions;
  /** Opens windows that nobody sees, for tests. */
  headless?: boolean;
}

export interface RunningHost extends DesktopHost {
  /** What follows the host name in every address that is served here. */
  readonly port: number;
  /** Resolves when everything has ended and the process may go. */
  readonly ended: Promise<void>;
}

/**
 * Null when the program runs already: it has been given the address, and this start can end. Fails, with a text for the
 * person, when the program that runs can't do what this start was asked for, and when no program can run here.
 */
export async function startHost(options: HostOptions): Promise<RunningHost | null> {
  const env = options.env ?? process.env;
  const userData = userDataFolder(env);
  try {
    openUserData(userData);
  } catch (error) {
    throw new Error(`${reasonOf(error)}. Name another folder for the settings in LX_USER_DATA.`);
  }
  const wantedPort = isPort(Number(env.LX_DESKTOP_PORT)) ? Number(env.LX_DESKTOP_PORT) : undefined;
  const only = await becomeOnlyProgram(userData, options.opened ?? '', wantedPort);
  if ('ready' in only) {
    const { workspace = null, opened } = options;
    if (workspace && only.workspace && workspace !== only.workspace)
      throw new Error(`Lumivex is open already, with another workspace: ${only.workspace}. Close it first.`);
    if (!only.isHeard) throw new Error(`Lumivex is open already. Open "${opened}" in its window.`);
    console.log('Lumivex is open already.');
    if (only.ready) console.log(readyLine(only.ready));
    return null;
  }
  return runHost(only, userData, options, env);
}

function runHost(
  only: OnlyProgram,
  userData: string,
  options: HostOptions,
  env: NodeJS.ProcessEnv,
): RunningHost {
  const { port } = only;
  // Before anything else is started, which would inherit the key.
  const secrets = keychainSecrets(undefined, takeGivenKey(env));
  const answers = new ChannelAnswers();
  const openedAddress = new Hearers<[url: string]>();
  const quitting = new Hearers<[]>();
  const quitTasks = new Set<() => Promise<void>>();
  const tabs = new Map<Partition, TabWindow>();
  let hasQuit = false;
  let markEnded = () => {};
  const ended = new Promise<void>((resolve) => (markEnded = resolve));

  const server = new HostServer({
    port,
    answers,
    contentsOf: (incoming, partition) => (browser?.windowOf(incoming) ?? tabs.get(partition))?.contents ?? null,
    lastContents: (partition) => (browser?.lastWindow(partition) ?? tabs.get(partition))?.contents ?? null,
    mendCookies: async (url) => browser?.mendCookies(url) ?? false,
    cookies: cookieSeal(userData),
    first: answerFirst,
  });
  const program = findBrowser(env);
  const hiddenPages = new HiddenPages({
    program,
    profile: join(userData, 'hidden-pages'),
    windowBrowser: () => browser?.pipe ?? null,
  });
  let browser =
    program && (options.headless || hasScreen(env))
      ? new DrivenBrowser({
          program,
          profile: join(userData, 'browser'),
          port,
          headless: options.headless,
          key: server.keys.key,
          bounds: {
            read: (partition) => readHostSettings(userData).windows?.[partition] ?? null,
            keep(partition, bounds) {
              const settings = readHostSettings(userData);
              keepHostSettings(userData, {
                ...settings,
                windows: { ...settings.windows, [partition]: bounds },
              });
            },
          },
          judge: (partition, request) => server.judge(partition, request),
          allSaved: () => server.whenSaved(),
          lastClosed: quit,
        })
      : null;
  let early: { wanted: WindowOptions; opening: Promise<AppWindow>; taken: () => void } | null = null;
  /** Until the program asks for its first window, that window's page waits. */
  let firstIsTaken = Promise.resolve();
  const { locale } = Intl.DateTimeFormat().resolvedOptions();
  const inOwnWords = (sentence: string): string => options.inOwnWords?.(sentence, locale) ?? sentence;
  const questions = new Questions(port, openWindow, { locale, inOwnWords });
  server.serve(questions.host, (request) => questions.answer(request));
  for (const one of only.servers) server.attach(one);
  for (const signal of SIGNALS) process.on(signal, quit);

  if (browser && options.firstWindow) {
    const wanted = options.firstWindow(port);
    const { promise, resolve } = Promise.withResolvers<void>();
    firstIsTaken = promise;
    early = { wanted, opening: browser.openWindow(wanted), taken: resolve };
    early.opening.catch(() => {}); // Whoever opens it hears of it.
  }

  return {
    port,
    ended,
    app: {
      userData,
      resources: options.resources,
      version: options.version,
      locale,
      packaged: false,
    },
    quit,
    onOpenedAddress: (hear) => openedAddress.add(hear),
    beforeQuit(task) {
      quitTasks.add(task);
      return () => void quitTasks.delete(task);
    },
    onQuit: (hear) => quitting.add(hear),
    openWindow,
    handle: (channel, answer) => answers.handle(channel, answer),
    listen: (channel, hear) => answers.listen(channel, hear),
    serveHost: (host, answer) => server.serve(host, answer),
    filterRequests: (partition, filter) => server.filter(partition, filter),
    ask: async (over, question) => questions.ask(drivenOnly(over), question),
    pickPaths: async (over, request) => questions.pickPaths(drivenOnly(over), request),
    openInBrowser,
    openFile,
    showInFolder,
    moveToTrash,
    secrets,
    isOnline,
    openHiddenPage: (wanted) => hiddenPages.open(wanted),
  };

  function drivenOnly(window: AppWindow): AppWindow {
    if (window instanceof TabWindow) throw new NoWindow();
    return window;
  }

  async function openWindow(wanted: WindowOptions): Promise<AppWindow> {
    if (browser) {
      try {
        const opening = takeEarly(wanted) ?? browser.openWindow(wanted);
        void server.prepareLines();
        return await opening;
      } catch (error) {
        if (browser.hasWindows || hasQuit) throw error;
        console.warn('[host] no window of our own:', String(error).slice(0, 120));
        browser = null;
      }
    }
    if (wanted.partition === 'outside') throw new NoWindow();
    const tab = new TabWindow(wanted);
    tabs.set(wanted.partition, tab);
    await server.whenServing(wanted.url);
    // The last line of all, after whatever opening the window makes others say.
    setTimeout(() => console.log(readyLine(startAddress(tab))));
    return tab;
  }

  function takeEarly({ url, partition }: WindowOptions): Promise<AppWindow> | null {
    if (early?.wanted.url !== url || early.wanted.partition !== partition) return null;
    const { opening, taken } = early;
    early = null;
    taken();
    return opening;
  }

  function startAddress(tab: TabWindow): string {
    const address = new URL(tab.url);
    address.searchParams.set(ONCE_PARAMETER, server.keys.makeOnce());
    return address.href;
  }

  function answerFirst(incoming: IncomingMessage, outgoing: ServerResponse): boolean {
    const url = incoming.url ?? '';
    if (url === HAND_OVER_PATH && incoming.headers.host === `127.0.0.1:${port}`) {
      takeOver(incoming)
        .then((answer) => sendResponse(answer, outgoing))
        .catch(() => {}); // The other start has ended meanwhile.
      return true;
    }
    if (!url.startsWith(`${WINDOW_PATH}?`)) return false;
    void sendToWindow(new URL(url, 'http://any')).then((answer) => sendResponse(answer, outgoing));
    return true;
  }

  /** Another start by the same person. */
  async function takeOver(incoming: IncomingMessage): Promise<Response> {
    if (incoming.method === 'GET')
      return new Response(null, { headers: proofHeaders(only.handOverKey, incoming.headers) });
    if (incoming.headers.authorization !== `Bearer ${only.handOverKey}`)
      return new Response(null, { status: 403 });
    const opened = (await incoming.toArray()).join('');
    const last = tabs.get('cloud') ?? tabs.get('local');
    const isHeard = !opened || openedAddress.size > 0;
    if (opened && isHeard) openedAddress.tell(opened);
    else (browser?.lastWindow('cloud') ?? browser?.lastWindow('local'))?.show();
    return Response.json({
      ready: last ? startAddress(last) : null,
      workspace: options.workspace ?? null,
      isHeard,
    });
  }

  async function sendToWindow(firstAddress: URL): Promise<Response> {
    const window = await browser?.openingWindow(firstAddress).catch(() => null);
    if (!window) return new Response('There is nothing here', { status: 404 });
    await Promise.all([firstIsTaken, server.whenServing(window.contents.url())]);
    return new Response(null, { status: 302, headers: { location: window.contents.url() } });
  }

  function quit(): void {
    if (hasQuit) return;
    hasQuit = true;
    void end().finally(markEnded);
  }

  async function end(): Promise<void> {
    const tasks = Promise.allSettled([...quitTasks].map((task) => task()));
    await Promise.race([tasks, wait(TASKS_TAKE_MS, null, { ref: false })]);
    // Pages save while their windows close, so the server goes last.
    await Promise.all([browser?.close(), hiddenPages.end()]);
    quitting.tell();
    for (const tab of tabs.values()) tab.close();
    const closed = Promise.all(only.servers.map((one) => new Promise((done) => one.close(done))));
    for (const one of only.servers) one.closeIdleConnections();
    await Promise.race([closed, wait(LAST_ANSWERS_TAKE_MS, null, { ref: false })]);
    for (const one of only.servers) one.closeAllConnections();
    for (const signal of SIGNALS) process.off(signal, quit);
    only.leave();
  }
}

const SIGNALS = ['SIGINT', 'SIGTERM', 'SIGHUP'] as const;

function reasonOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}

function readyLine(address: string): string {
  return `Lumivex is ready: ${address}`;
}

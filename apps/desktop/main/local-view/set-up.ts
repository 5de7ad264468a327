// Joins the pieces of the workspace on this computer: the folder, the API over it, the hosts that serve its view and
// its documents, and the person whom the main window has named.
import { statSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { LOCAL_APP_HOST, localFamilyOf } from '#shared/shell/local-hosts.ts';
import type { EnterAnswer } from '#shared/shell/shell-capabilities.ts';
import type { AppWindow, Contents, DesktopHost } from '../../platform/host.ts';
import { chatService } from '../chat/chat-service.ts';
import { separateCopiedForms } from '../data/copied-forms.ts';
import { dataService } from '../data/data-service.ts';
import { LocalDatasets } from '../data/local-datasets.ts';
import { reportPdf } from '../data/reports/report-pdf.ts';
import { localPages, responsesService } from '../data/responses/responses-service.ts';
import { exportService } from '../exports/export-service.ts';
import { codeOf } from '../files/atomic-write.ts';
import { thumbnailDrawer } from '../local-api/draw-thumbnail.ts';
import { LocalApi } from '../local-api/local-api.ts';
import { recipePainter } from '../local-api/paint-recipe.ts';
import type { WebBuildFiles } from '../local-api/routes/static-files.ts';
import { installPageWriting } from '../page-writing/install-page-writing.ts';
import { registerPrivateShareIPC } from '../private-share/channels.ts';
import { followOriginal } from '../private-share/followed-writers.ts';
import { createCommentKeys } from '../private-share/keys/comment-keys.ts';
import { takingAlong } from '../private-share/taking-along.ts';
import { noteIfCame } from '../private-share/written-by-others.ts';
import { type CapabilityWatcher, FrameCapabilities } from '../served-pages/frame-capabilities.ts';
import { buildOf, LastingHosts } from '../served-pages/lasting-hosts.ts';
import { BLANK_PAGE, BLANK_PATH, localWorkspaceSession } from '../served-pages/local-session.ts';
import { confirmExternal } from '../served-pages/outside-links.ts';
import type { InstalledAgent } from '../teammate-agent/install-agent.ts';
import { LocalStore } from '../workspace/local-store.ts';
import { BoundIdentity, shortly } from './bound-identity.ts';
import { type CloudReadsOptions, createCloudReads } from './cloud-reads.ts';
import { makeVideo } from './make-video.ts';
import { untilFound } from './missing-workspace.ts';
import { followPort } from './storage-move.ts';
import { installViewChannels, tell } from './view-channels.ts';

export interface LocalWorkspaceOptions {
  host: DesktopHost;
  /** The workspace folder. It is made when someone enters. */
  root: string;
  /** The port that the program's hosts are served on. */
  port: number;
  /** Without a service the workspace stands alone. */
  service?: CloudReadsOptions;
  /**
   * Leaving this out differs from answering null. Without the function, the API gets an empty
   * `cloudWorkspaces` list; with one that answers null the list stays as it is, and the local
   * window merely opens without an `over` window.
   */
  cloudWindow?: () => AppWindow | null;
  /** Opens the main window again, after the person has closed it, at this address of the app. */
  openCloudWindow?: (path: string) => Promise<void>;
  /** Called with the contents of each new local view. */
  viewOpened?: (contents: Contents) => void;
  /** The downloaded web builds, when this program keeps any. */
  builds?: WebBuildFiles &
    CapabilityWatcher & { hasBuild(): Promise<boolean>; version(): Promise<string | null> };
  /**
   * Its presence also adds the `teammate` bridge script to what the local view loads, and
   * `cameWith` is handed to the store.
   */
  teammate?: Pick<InstalledAgent, 'answerFile' | 'cameWith'>;
}

export interface LocalWorkspace {
  /** Shows the local view, at this in-app address if one is given. */
  enter(path?: string): Promise<EnterAnswer>;
  localApiInstance(): LocalApi;
  window(): AppWindow | null;
  localContents(): Contents | null;
  /** The name of the person whom the workspace is bound to. */
  getBoundAuthor(): string | null;
  getBoundOwner(): { accountId: string; workspaceId: string | null } | null;
  /** Another part of the program has moved or copied a file within the folder. */
  followPlaced(from: string, to: string, op: 'move' | 'copy'): Promise<void>;
  /** The same of a page that said something else `before`. */
  followReaddressed(page: string, before: Uint8Array): Promise<void>;
  /** Tells whether a page may take a file along to others, both as whole paths. */
  takingAlong(): (page: string, file: string) => Promise<boolean>;
}

const HOME = '/app/~local/';
/**
 * The start waits for `store.takeUp()` at most this long: one that needs 3 seconds holds it for 3,
 * one that needs 40 holds it for 10 and then runs on in the background. With `ref: false` the
 * timer alone doesn't keep the process alive.
 */
const LONGEST_TAKING_UP_MS = 10_000;

/**
 * Opens no window; that is left to `enter`. The order matters: the identity is loaded before
 * anything asks for it, one store and one `LocalDatasets` are shared by the services, and the
 * belongings are added before `takeUp()`, so that they are registered when it runs. The view's
 * channels are installed last, when all that they call exists.
 */
export async function setupLocalWorkspace(options: LocalWorkspaceOptions): Promise<LocalWorkspace> {
  const { host, root, port, service, builds, teammate } = options;
  const { userData, resources } = host.app;
  const cloudWindow = options.cloudWindow ?? (() => null);
  const origin = `http://${LOCAL_APP_HOST}:${port}`;
  const runtime = join(resources, 'static', 'iframe-preload.js');
  // One instance for the whole run, shared with the session that serves the pages. It is emptied
  // when the local window is gone and when a bound person gives way to another or to nobody.
  const capabilities = new FrameCapabilities();
  const identity = new BoundIdentity(userData);
  await identity.load();
  const store = new LocalStore(root, {
    moveToTrash: (path) => host.moveToTrash(path),
    isOpenToOthers: true,
    begunMoves: join(userData, 'begun-moves.json'),
    knownWorkspaces: join(userData, 'workspaces.json'),
    cameWith: teammate?.cameWith,
  });
  const datasets = new LocalDatasets(store);
  const commentKeys = createCommentKeys();
  const data = dataService({ store, datasets, log: (line) => console.info(line) });
  const pageWriting = installPageWriting({ store, datasets, log: (line) => console.info(line) });
  const log = (line: string) => console.info(line);
  const chats = chatService({
    store,
    data,
    films: 'slides',
    // A function rather than a value, because another person can be bound while the program runs.
    identity: () => identity.current,
    // The change time goes into the address, so a changed file gets a new one: an `mtimeMs` of
    // 1500.7 becomes 1500. A file that is no longer there counts as 0 instead of throwing, and an
    // empty address becomes null.
    thumbnailUrl(key) {
      const rel = store.relOf(key);
      // Browsers keep a picture by its address.
      const changed = statSync(join(root, rel), { throwIfNoEntry: false })?.mtimeMs ?? 0;
      return api.listing.thumbUrl(rel, Math.floor(changed)) || null;
    },
    log,
  });
  store.belongings.add(chats.belonging);
  // The callbacks in here and in `chats` refer to `api` itself, so they may run only once the
  // constructor has returned; earlier, reading `api` would throw. The written type is needed
  // because the initializer mentions its own variable.
  const api: LocalApi = new LocalApi({
    store,
    datasets,
    tables: () => data.briefs(),
    // Without a main window, the workspaces of an earlier run lead nowhere.
    identity: () => (options.cloudWindow ? identity.current : { ...identity.current, cloudWorkspaces: [] }),
    log: (line) => console.info(line),
    cloud: service && createCloudReads(service),
    preloadPath: runtime,
    staticRoot: join(resources, 'static'),
    drawThumbnail: thumbnailDrawer(host),
    paintRecipe: recipePainter(host, join(resources, 'static')),
    saveFence: pageWriting.saveFence,
    commentSigner: commentKeys.signer,
    commentVerify: commentKeys.verify,
    services: [
      ...pageWriting.services,
      chats.route,
      makeVideo(host, store, chats.uploadFile),
      responsesService({
        datasets,
        placeOf: localPages(store),
        pdf: (html) => reportPdf((wanted) => host.openHiddenPage(wanted), html),
        log: (line) => console.info(line),
      }),
      exportService({
        store,
        openHiddenPage: (wanted) => host.openHiddenPage(wanted),
        staticRoot: join(resources, 'static'),
        ask: (request) => api.handle(request),
        log: (line) => console.info(line),
      }),
    ],
  });
  if (builds) capabilities.watch(builds);
  const lasting = new LastingHosts({
    file: join(userData, 'page-hosts.json'),
    settle: (page) => store.settle(page),
    // Folder, person and build on a line each, so a change of one of them gives another holder.
    // With nobody bound the middle line is empty: `/ws`, nothing, `b1`. The downloaded build's
    // version counts only once `makeReady` has set `api.build`; until then, or without a version,
    // `buildOf(runtime)` decides.
    async holder() {
      const build = (api.build && (await builds?.version())) || (await buildOf(runtime));
      return build && [root, identity.current.user?.id, build].join('\n');
    },
  });
  store.belongings.add(lasting.belonging, capabilities.following());
  // In a large folder the rest follows while people are at work, as after any move.
  await Promise.race([store.takeUp(), sleep(LONGEST_TAKING_UP_MS, undefined, { ref: false })]);
  host.beforeQuit(() => store.allWhole());
  host.beforeQuit(() => store.disk.remember());
  // The last run may have been ended from outside.
  await store.disk.remember().catch(() => {});
  // Null before the first `enter` and again after the window is gone. The callbacks below read it
  // when called, so they must not be given its present value.
  let window: AppWindow | null = null;
  // Set while a window is being opened, so that two calls of `enter` at the same time wait for one
  // window instead of opening two.
  let opening: Promise<AppWindow> | null = null;
  let ready: Promise<void> | undefined;
  let search: Promise<void> | null = null;

  const sharing = registerPrivateShareIPC({
    host,
    service,
    identity: () => identity.current,
    localContents: () => window?.contents ?? null,
    store,
    comments: api.comments,
    datasets,
    commentKeys,
  });

  localWorkspaceSession(host, {
    api,
    capabilities,
    lasting,
    rendererDir: join(resources, 'app'),
    teammate,
    // `Promise.all` keeps the order, so `local-view` comes before `teammate` in the joined script.
    // If one of the files can't be read, the whole answer fails.
    bridge: async () => ({
      script: (await Promise.all(['local-view', ...(teammate ? ['teammate'] : [])].map(bridge))).join('\n'),
      facts: { platform: process.platform },
    }),
  });

  function bridge(name: string): Promise<string> {
    return readFile(join(resources, 'bridges', `${name}.js`), 'utf8');
  }

  /** Once in each run, before the view is first shown. */
  async function makeReady(): Promise<void> {
    if (await builds?.hasBuild()) api.build = builds!;
    else if (builds)
      console.warn(
        '[local-ws] no web build here (no seed, nothing cached): the local view runs the packaged renderer',
      );
    await followPort(host, origin, { path: BLANK_PATH, page: BLANK_PAGE });
  }

  async function openLocalView(path: string): Promise<AppWindow> {
    // Must be done before the window loads its first page: it chooses the build that the API
    // serves, and it moves settings and drafts to the present origin before the view can look for
    // them. Later windows await the same finished promise.
    ready ??= makeReady();
    await ready;
    const opened = await host.openWindow({
      url: origin + path,
      partition: 'local',
      title: 'Lumivex',
      over: cloudWindow() ?? undefined,
    });
    opened.contents.keepFromLeaving((url) => localFamilyOf(new URL(url).host) === 'lxlocal');
    opened.contents.on('leaving', ({ url }) => void confirmExternal(host, opened, url));
    // Forgetting the window lets the next `enter` open a new one instead of showing one that is
    // gone.
    opened.contents.on('gone', () => {
      window = null;
      capabilities.clear();
    });
    options.viewOpened?.(opened.contents);
    sharing.viewOpened();
    return opened;
  }

  async function enter(path = HOME): Promise<EnterAnswer> {
    // Read once, before the folder could be made. A missing workspace isn't replaced by an empty
    // folder: the view opens all the same, and a search for the workspace begins further down.
    const { isMissing } = store.disk;
    try {
      if (!isMissing) await store.ensureRoot();
    } catch (error) {
      console.warn('[local-ws] the workspace folder could not be made:', shortly(error));
      return { entered: false };
    }
    // A window that is already open is brought forward. It is sent to an address only if that
    // isn't `HOME`, so a plain `enter()` leaves the person on the page where they were.
    if (window) {
      window.show();
      if (path !== HOME) tell(window, 'local-ws:opened', path);
      sharing.viewOpened();
    } else window = await (opening ??= openLocalView(path).finally(() => (opening = null)));
    // Not awaited, since entering shouldn't wait for the search. One search runs at a time, and
    // after it has ended a later `enter` may begin another.
    if (isMissing) void (search ??= untilFound(host, window, store).finally(() => (search = null)));
    tell(window, 'local-ws:access', null);
    console.info('[local-ws] entered');
    return { entered: true };
  }

  // Never rejects, because the copy itself is already made: a failure is only logged, by its code
  // and without the path.
  const copied = (rel: string, from?: null) =>
    separateCopiedForms(store, datasets, rel, from).catch((error) =>
      console.warn('[local-ws] forms of a copy not told apart:', codeOf(error) ?? 'failed'),
    );

  let boundUser = identity.current.user?.id;
  installViewChannels({
    host,
    store,
    identity,
    cloudWindow,
    openCloudWindow: options.openCloudWindow,
    localWindow: () => window,
    enter,
    bound() {
      // From A to B or from A to nobody clears the capabilities; from nobody to A, or A bound
      // again, keeps them. `boundUser` starts with the person loaded from the last run, so a
      // change from that person counts too.
      const user = identity.current.user?.id;
      // What one person opened, the next one doesn't hold.
      if (boundUser && user !== boundUser) capabilities.clear();
      boundUser = user;
      sharing.identityBound();
    },
    copied: (rel) => copied(rel, null),
    sharing: sharing.sharing,
  });

  // Gives the form of path that the store is asked with: `C:\ws\a\b.html` under `C:\ws` becomes
  // `a/b.html`. NFC makes an "é" written as two code points equal to the single one. The path has
  // to lie within the root, or the result begins with `..`.
  const relOf = (path: string) => relative(root, path).split(sep).join('/').normalize('NFC');
  return {
    enter,
    window: () => window,
    localApiInstance: () => api,
    localContents: () => window?.contents ?? null,
    getBoundAuthor: () => identity.current.user?.displayName ?? null,
    // Null when nobody is bound. The first cloud workspace stands for the person's workspace, and
    // someone without one gets a null `workspaceId`.
    getBoundOwner() {
      const { user, cloudWorkspaces } = identity.current;
      return user && { accountId: user.id, workspaceId: cloudWorkspaces[0]?.id ?? null };
    },
    takingAlong() {
      const mayTake = takingAlong(store);
      return (page, file) => mayTake(relOf(page), relOf(file));
    },
    followReaddressed: (page, before) => noteIfCame(store, relOf(page), before),
    followPlaced: (from, to, op) =>
      store.whole(async () => {
        await store.followPlaced(relOf(from), relOf(to), op);
        // A move is finished here. A copy now exists beside its original, so it still has to be
        // tied to that original and get its forms told apart.
        if (op !== 'copy') return;
        // Taken before the awaits and called again for each later step, so that they go by where
        // the copy is then and not by where it was first put.
        const placeNow = store.following(relOf(to));
        await store.settle(relOf(from));
        await followOriginal(store, relOf(from), placeNow());
        await copied(placeNow());
      }),
  };
}

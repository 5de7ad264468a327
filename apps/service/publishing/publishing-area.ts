// Publishing: what is on the web of a folder or a page, and everything that its owner can do about it.

import { join, posix } from 'node:path';
import { isHtmlName, isMainPageName, leafOf, segmentsOf } from '#shared/files/drive-path.ts';
import { fileKind, kindOf } from '#shared/files/file-kind.ts';
import { baseName, parentRel } from '#shared/files/local-key.ts';
import { encodeMediaPath } from '#shared/files/media-address.ts';
import type {
  PublishedFile,
  PublishingRoutes,
  PublishProblem,
  PublishResult,
  PublishStatus,
  PublishValidation,
  RootPublishAnswer,
  SiteVisibility,
} from '#shared/service/publishing.ts';
import { whenFollowed, whereItIs } from '../../desktop/main/local-api/when-followed.ts';
import {
  type Area,
  everybody,
  type MembersCall,
  members,
  type PersonsCall,
  type Route,
  type Routes,
  type RoutesFor,
  signedIn,
  type World,
} from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { isKeptFrom } from '../sharing/private-folders.ts';
import { isSeen, isServicesOwn, whoLooks } from '../sharing/seen-store.ts';
import { folderIdOf, folderOfId } from '../workspaces/folder-ids.ts';
import { allowComments } from '../workspaces/page-comments.ts';
import { pageIdOf } from '../workspaces/page-id.ts';
import type { Role, Workspace } from '../workspaces/sample-workspaces.ts';
import { filesThere } from './files-there.ts';
import { followedSites } from './followed-sites.ts';
import { isLiveByItself, isTakenDown, mainPageOf } from './main-page.ts';
import { type PublishWish, sitesOf } from './published-sites.ts';
import type { Site } from './site.ts';
import { pagesAfter, usedFiles } from './used-files.ts';

/**
 * Both ways into this area wait for a rename that is still being carried over: routes below a
 * folder go through `inPlace`, those for pages beside the folders through `followedPage`. Only
 * then do they ask `sitesOf(workspace)`, which they all share, what is published. Refusals are
 * returned as answers, not thrown.
 */
export function publishingArea({ rooms, changed }: World): Area {
  /** What people have typed is in the files first. */
  const saved = ({ workspace }: MembersCall, rel: string) => rooms.stored({ workspace, rel });
  // The same event goes out for publishing and for taking off the web, so whoever hears it has to
  // look up the state anew. It names the item by its drive key, not by its path below the
  // workspace.
  const tell = ({ workspace }: MembersCall, rel: string) =>
    changed(workspace, { type: 'created', filePath: workspace.store.keyOf(rel) });
  /** It may get another name in the middle of it. */
  async function publishPage(call: MembersCall, rel: string, wish: PublishWish): Promise<PublishResult> {
    const { workspace, person } = call;
    // Taken before the first `await`: a rename while the text is still being stored would
    // otherwise go unnoticed, and the old path would be published.
    const placeNow = workspace.store.following(rel);
    await saved(call, rel);
    // The path comes in as it is at that moment and is split for the site: `Night
    // market/prices.html` becomes the folder `Night market` and the file `prices.html`.
    const site = await whereItIs(workspace.store, placeNow, (now) =>
      sitesOf(workspace).publishFile(parentRel(now), baseName(now), { ...wish, by: person.id }),
    );
    // Asked again after publishing, so that the event and the address name the place where the
    // page is by now.
    tell(call, placeNow());
    return resultOf(call, site, placeNow());
  }
  async function unpublished(call: MembersCall, rel: string): Promise<unknown> {
    // False means that there was nothing to take off. That ends in a 409, and nobody is told of a
    // change.
    const wasLive = await sitesOf(call.workspace).unpublish(rel);
    if (!wasLive) return refusal(409, 'It was not published any more.');
    tell(call, rel);
    return { success: true };
  }

  return {
    routes: {
      'GET /workspaces/:workspace/folders/:folder/publish/status': inPlace('VIEWER', async (call) => {
        const folder = folderIn(call);
        const file = call.query.get('file');
        const rel = file ? placeOf(call, folder, file) : folder;
        // Compared with null, since "" is a place as well: the workspace itself.
        return rel === null ? refusal(404, 'There is no such folder') : statusOf(call, rel);
      }),
      'POST /workspaces/:workspace/folders/:folder/publish/validate': inPlace('EDITOR', async (call) => {
        const folder = folderIn(call);
        // "" fails here just like null, so nobody can have a whole workspace checked as if it were
        // a folder.
        const isFolder = folder && (await isThere(call, folder));
        return isFolder ? problemsOf(call.workspace, folder) : refusal(404, 'Not Found');
      }),
      'POST /workspaces/:workspace/folders/:folder/publish/validate-file': inPlace('EDITOR', async (call) => {
        const rel = placeOf(call, folderIn(call), (await call.json()).file);
        if (!(await isThere(call, rel))) {
          // A page that isn't there is an outcome of the check, in the same shape as the others,
          // not a refusal.
          return { errors: [{ code: 'notFound' }], warnings: [] } satisfies PublishValidation;
        }
        const { workspace } = call;
        // `rel` can't be null from here on, since `isThere` says no to null.
        const brings = sitesOf(workspace).broughtAlong(rel!);
        // The pages that come after this one, such as the thanks for a sent form, go out with it.
        // Links to them therefore count as found.
        const after = isHtmlName(rel!) ? pagesAfter(await workspace.store.read(rel!), rel!) : [];
        const isFound = foundBeside(workspace, rel!, [rel!, ...after]);
        const warnings = await problemsOn(workspace, rel!, baseName(rel!), isFound, brings);
        // Whoever pastes or takes over something may not know what it shows.
        const names = isHtmlName(rel!) ? await sitesOf(workspace).newlyBroughtBy(rel!) : [];
        // Names that are closed to whoever asks are left out, as the warning would otherwise tell
        // that they exist.
        const seen = names.filter((path) => isSeen(workspace.store, path));
        if (seen.length) warnings.unshift({ code: 'fromElsewhere', file: baseName(rel!), names: seen });
        return { errors: [], warnings };
      }),
      'GET /workspaces/:workspace/folders/:folder/publish/files': inPlace('EDITOR', async (call) => {
        const folder = folderIn(call);
        if (!folder || !(await isThere(call, folder))) return refusal(404, 'Not Found');
        return { files: await listedFiles(call.workspace, folder) };
      }),
      'POST /workspaces/:workspace/folders/:folder/publish': inPlace('EDITOR', async (call) => {
        const folder = folderIn(call);
        if (!folder || !(await isThere(call, folder))) return refusal(404, 'There is no such folder');
        const { store } = call.workspace;
        const placeNow = store.following(folder);
        await saved(call, folder);
        const wish = await call.json();
        // The check runs on the same present name that is then published. Done before, it could
        // have looked at a folder that has moved on since. Null is how errors leave the callback.
        const site = await whereItIs(store, placeNow, async (now) => {
          const { errors } = await problemsOf(call.workspace, now);
          if (errors.length) return null;
          const along = alongIn(call.workspace, wish, now);
          return sitesOf(call.workspace).publishFolder(now, { ...wishIn(wish), by: call.person.id, along });
        });
        // Both errors that `problemsOf` knows, `noPages` and `onlyByLink`, end in this one answer.
        if (!site) return refusal(400, 'This folder has no page to show yet.', 'noPages');
        tell(call, placeNow());
        return resultOf(call, site, placeNow());
      }),
      'POST /workspaces/:workspace/folders/:folder/publish/file': inPlace('EDITOR', async (call) => {
        const body = await call.json();
        const rel = placeOf(call, folderIn(call), body.file);
        if (!(await isThere(call, rel)) || !isHtmlName(rel!)) return refusal(404, 'There is no such page');
        // Asked before anything is published, so that a page that support has taken down can't
        // return by being published anew.
        if (isTakenDown(call.workspace, rel!)) return refusal(403, TAKEN_DOWN);
        return publishPage(call, rel!, wishIn(body));
      }),
      'POST /workspaces/:workspace/folders/:folder/publish/reset-link': inPlace('EDITOR', async (call) => {
        const { token } = await call.json();
        // The token is the old one, and it is replaced: a second request with it finds no site any
        // more and gets the 409.
        const next = await sitesOf(call.workspace).resetToken(String(token));
        return next ? { token: next } : refusal(409, 'This link has been reset already.');
      }),
      'POST /workspaces/:workspace/folders/:folder/publish/unpublish-file': inPlace('EDITOR', async (call) => {
        // Whether the file still exists isn't asked. The path has to be a possible one, and the
        // rest is up to what is published.
        const rel = placeOf(call, folderIn(call), (await call.json()).file);
        return rel === null ? refusal(404, 'There is no such page') : unpublished(call, rel);
      }),
      'DELETE /workspaces/:workspace/folders/:folder/publish': inPlace('EDITOR', async (call) => {
        const folder = folderIn(call);
        return folder ? unpublished(call, folder) : refusal(404, 'There is no such folder');
      }),

      'GET /workspaces/:workspace/publish-root/file': members('VIEWER', async (call) => {
        const rel = await followedPage(call, call.query.get('file'));
        return rel === null ? refusal(404, 'There is no such page') : statusOf(call, rel);
      }),
      'POST /workspaces/:workspace/publish-root/file': members(
        'EDITOR',
        async (call): Promise<RootPublishAnswer> => {
          const rel = await followedPage(call, (await call.json()).file);
          if (!(await isThere(call, rel)) || !isHtmlName(rel!)) {
            // The routes for pages beside the folders report failure in the answer itself, with a
            // message to show, where those below a folder give a refusal.
            return { success: false, message: 'There is no such page' };
          }
          if (isTakenDown(call.workspace, rel!)) return { success: false, message: TAKEN_DOWN };
          // One that only those with its link can open stays so, as that of a class.
          return { success: true, url: (await publishPage(call, rel!, {})).url };
        },
      ),
      'DELETE /workspaces/:workspace/publish-root/file': members(
        'EDITOR',
        async (call): Promise<RootPublishAnswer> => {
          const rel = await followedPage(call, (await call.json()).file);
          // Null is sorted out first, so a path that can't be is answered like a page that wasn't
          // published.
          const wasLive = rel !== null && (await sitesOf(call.workspace).unpublish(rel));
          if (wasLive) tell(call, rel);
          return wasLive ? { success: true } : { success: false, message: 'It was not published.' };
        },
      ),

      'PATCH /workspaces/:workspace/folders/:folder': inPlace('EDITOR', async (call) => {
        const folder = folderIn(call);
        const settings = (await call.json()).settings as { commentingEnabled?: unknown } | undefined;
        // A real boolean is asked for: a text such as "false" would count as true further on. The
        // workspace itself, "", has no such switch here.
        if (!folder || typeof settings?.commentingEnabled !== 'boolean')
          return refusal(400, 'Nothing to change');
        const { commentingEnabled } = settings;
        sitesOf(call.workspace).changeSettings(folder, { commentingEnabled });
        return { settings: { commentingEnabled } };
      }),
      'PATCH /pages/by-file-path/commenting': changing({
        commentsWorkspaceEnabled: allowComments,
        commentsPublishedEnabled: (workspace, rel, isOn) =>
          sitesOf(workspace).changeSettings(rel, { commentingEnabled: isOn }),
      }),
      'PATCH /pages/by-file-path/analytics': changing({
        analyticsEnabled: (workspace, rel, isOn) =>
          sitesOf(workspace).changeSettings(rel, { analyticsEnabled: isOn }),
      }),
      'PATCH /analytics/folder/:folder/enabled': signedIn(async ({ workspaces, person, param, json }) => {
        const found = folderOfId(workspaces, param('folder'));
        const { analyticsEnabled } = await json();
        // This route names no workspace, so no role has been checked on the way in. Whoever may
        // not publish gets the same answer as for an unknown id and can't tell whether the folder
        // exists.
        if (!found || !mayPublish(person, found.workspace)) return refusal(404, 'There is no such folder');
        if (typeof analyticsEnabled !== 'boolean') return refusal(400, 'Nothing to change');
        sitesOf(found.workspace).changeSettings(found.rel, { analyticsEnabled });
        return { analyticsEnabled };
      }),
      /** The id of a folder, for the routes that take one. */
      'GET /workspaces/:workspace/folders/resolve-path': members('VIEWER', async (call) => {
        const { workspace, query } = call;
        const path = segmentsOf(query.get('q') ?? '').join('/');
        // The path has to begin with the workspace's slug: `harbour/Night market` gives `Night
        // market`, while `harbour` alone or a path of another workspace is not found.
        const rel = path.startsWith(`${workspace.slug}/`) ? workspace.store.relOf(path) : null;
        if (!rel || (await workspace.store.stat(rel))?.type !== 'folder') return { found: false };
        const id = folderIdOf(workspace, rel);
        return { found: true, folder: { id, publicId: id, name: leafOf(rel) } };
      }),
      /** How the way through publishing went. Nobody looks at it here. */
      'POST /publish-flows/events': everybody(() => undefined),
    } satisfies RoutesFor<PublishingRoutes> & Routes,
    belongings: (workspace) => [followedSites(workspace)],
    /** A page on which some things still have to be replaced. */
    sample: join(import.meta.dirname, 'sample'),
  };
}

/**
 * What is on the web of a folder follows it to its new name, and so do its switches, after much else. Whoever asks for them waits: they
 * would find the folder unpublished, and could take nothing off the web.
 */
function inPlace<Answer>(
  role: Role,
  answer: (call: MembersCall) => Answer | Promise<Answer>,
): Route<Promise<Answer | Response> | Response> {
  return members(role, async (call) => {
    const isQuestion = call.request.method === 'GET';
    // The answer reads the body again after this, so `json()` has to give the same thing twice. It
    // is also called for a DELETE, which may come without a body.
    const file = isQuestion ? call.query.get('file') : (await call.json()).file;
    const folder = folderIn(call);
    const rel = file ? placeOf(call, folder, file) : folder;
    // Null and "" have nothing to wait for; the answer deals with them itself.
    if (rel) await call.workspace.store.followed(rel);
    return answer(call);
  });
}

/** The same for a page beside the workspace's folders. */
async function followedPage(call: MembersCall, file: unknown): Promise<string | null> {
  const rel = placeOf(call, '', file);
  // Callers go on with the path that this returns, not with the one that was asked for, since the
  // page may have been renamed meanwhile.
  return rel && whenFollowed(call.workspace.store, rel);
}

const TAKEN_DOWN = 'Support has taken this page down. Write to them to get it back.';

function mayPublish({ id }: { id: string }, { roles }: Workspace): boolean {
  // Somebody without a role in the workspace counts as a viewer, so every unknown person is turned
  // away.
  return (roles[id] ?? 'VIEWER') !== 'VIEWER';
}

/** Below the workspace, as `folderInRoute` or its id names it; "" for the workspace itself. */
export function folderIn({ workspace, workspaces, param }: MembersCall): string | null {
  const named = param('folder');
  // Ids are tried before paths. The id of a folder in another workspace gives null and isn't read
  // as a path in this one.
  const known = folderOfId(workspaces, named);
  if (known) return known.workspace === workspace ? relOf(workspace, known.rel) : null;
  // The slug stands for the workspace itself. A folder that has the same name needs another
  // spelling in the route, which `folderInRoute` gives it.
  return relOf(workspace, named === workspace.slug ? '' : named);
}

export function placeOf({ workspace }: MembersCall, folder: string | null, file: unknown): string | null {
  // `file` comes straight from the request, so anything but a text with something in it ends here.
  if (folder === null || typeof file !== 'string' || !file) return null;
  // Without the case for "", a page beside the folders would get a path with a slash in front.
  return relOf(workspace, folder ? `${folder}/${file}` : file);
}

/** Null for a path that no item can have, and for one in somebody else's private folder: only they publish there. */
function relOf(workspace: Workspace, path: string): string | null {
  // The store throws for a path that it can't take. That and a private folder both end in null, so
  // the caller can't tell the one from the other.
  try {
    const rel = workspace.store.relOf(`${workspace.slug}/${path}`);
    return isKeptFrom(whoLooks() ?? '', workspace, rel) ? null : rel;
  } catch {
    return null;
  }
}

/** Folders of the service's own hold what is closed to some: nobody puts one on the web. */
async function isThere({ workspace: { store } }: MembersCall, rel: string | null): Promise<boolean> {
  // "" isn't refused here. Routes that mean a folder have to check for it themselves.
  return rel !== null && !isServicesOwn(rel) && (await store.exists(rel));
}

/**
 * Values that aren't known are left out, not replaced by a default, so that publishing can tell
 * "nothing said" from a choice. `{ visibility: 'secret', feedListed: 'yes' }` gives an empty wish.
 */
function wishIn({ visibility, feedListed }: Record<string, unknown>): PublishWish {
  const wish: PublishWish = {};
  if (visibility === 'public' || visibility === 'unlisted') wish.visibility = visibility;
  if (typeof feedListed === 'boolean') wish.feedListed = feedListed;
  return wish;
}

/**
 * There are three outcomes: a site of its own, a page that is live by itself without one, and a
 * draft. The switches are part of each of them, so they can be shown before anything is published.
 */
export async function statusOf(call: MembersCall, rel: string): Promise<PublishStatus> {
  const { workspace } = call;
  const sites = sitesOf(workspace);
  // What support has taken down is treated as if it had no site, so its owner sees no address for
  // it.
  const site = isTakenDown(workspace, rel) ? undefined : sites.siteOf(rel);
  const visibility: SiteVisibility = site?.visibility ?? 'public';
  const settings = sites.settingsOf(rel);
  if (site) {
    const changedSinceLive = await sites.hasChanged(site, rel);
    return { status: 'PUBLISHED', ...resultOf(call, site, rel), visibility, changedSinceLive, ...settings };
  }
  const isHome = isLiveByItself(workspace, rel) && (await workspace.store.exists(rel));
  const url = isHome ? addressOf(call, null, rel) : null;
  const shown = { url, token: null, entryPageId: isHome ? pageIdOf(workspace.store.keyOf(rel)) : null };
  // Without a site there is no published state to compare with, hence `changedSinceLive` is false.
  return { status: isHome ? 'PUBLISHED' : 'DRAFT', ...shown, visibility, changedSinceLive: false, ...settings };
}

function resultOf(call: MembersCall, site: Site, rel: string): PublishResult {
  const { store } = call.workspace;
  // Names are relative to the site's folder. Those that begin with `..` were brought from
  // elsewhere and can't be the page that the folder opens with.
  const pages = [...site.files.keys()].filter((name) => isHtmlName(name) && !name.startsWith('..'));
  // A page is its own entry. A folder opens with its main page, or else with the first by name: of
  // `prices.html` and `fees.html` that is `fees.html`.
  const entry = isHtmlName(rel) ? rel : `${site.folder}/${mainPageOf(pages) ?? pages.sort()[0]}`;
  // A public site gives out no token, even where its earlier link goes on working.
  const token = site.visibility === 'unlisted' ? site.token : null;
  return { url: addressOf(call, token, rel), token, entryPageId: pageIdOf(store.keyOf(entry)) };
}

/** A main page has the address of its folder. */
export function addressOf(
  { workspace: { slug }, request }: Pick<MembersCall, 'workspace' | 'request'>,
  token: string | null,
  rel: string,
): string {
  // `Night market/index.html` becomes `Night market` and then `Night%20market/`; `Night
  // market/prices.html` keeps its ending and gets no slash. A main page beside the folders leaves
  // "", which adds nothing after the host's own slash.
  const path = isMainPageName(baseName(rel)) ? parentRel(rel) : rel;
  const place = encodeMediaPath(path) + (path && !isHtmlName(path) ? '/' : '');
  return `http://${slug}.sites.localhost:${new URL(request.url).port}/${token ? `_/${token}/` : ''}${place}`;
}

/** What comes from elsewhere stands first, so that a long list hides none of it. */
async function filesOf(workspace: Workspace, folder: string): Promise<PublishedFile[]> {
  const sites = sitesOf(workspace);
  // Files that whoever asks may not know of are dropped before they get onto the list.
  const brought = (await sites.broughtBy(folder)).filter(({ path }) => relOf(workspace, path) !== null);
  const files = [...brought, ...(await sites.filesGoingOut(folder))];
  // Seen from `Night market`, `Poster.svg` becomes `../Poster.svg`. `problemsOf` relies on that
  // `../` to tell foreign pages from the folder's own.
  return files.map(({ path, size }) => ({ path: posix.relative(folder, path), size }));
}

/** The same as a list for whoever is about to publish them. What may only lie there by chance stands above all else. */
async function listedFiles(workspace: Workspace, folder: string): Promise<PublishedFile[]> {
  const files = await filesOf(workspace, folder);
  const linked = new Set<string>();
  for (const { path } of files) {
    const page = posix.join(folder, path);
    if (!isHtmlName(page)) continue;
    // A page that can't be read counts as one without links, instead of failing the whole list.
    const html = await workspace.store.read(page).catch(() => '');
    for (const place of (await usedFiles(html, page)).linked) linked.add(place);
  }
  const [chance, others]: [PublishedFile[], PublishedFile[]] = [[], []];
  for (const file of files) {
    // With a page that links to `fees.csv` and none that links to `members.csv`, the latter is
    // marked and moves up, while `fees.csv` stays among the others. Within both groups the order
    // is kept.
    if (!isPapers(file.path) || linked.has(posix.join(folder, file.path))) others.push(file);
    else chance.push({ ...file, isUnlinked: true });
  }
  return [...chance, ...others];
}

/** Tables and documents: what people are named in. */
function isPapers(name: string): boolean {
  return /^(?:document|spreadsheet|presentation|PDF)$/.test(fileKind(name)) || kindOf({ name }) === 'data';
}

/** What comes from elsewhere stands first on the list. */
const MOST_LISTED = 10_000;

/** The files from elsewhere on the list that the publisher has seen, by their paths below the workspace. */
function alongIn(workspace: Workspace, { files }: Record<string, unknown>, folder: string): string[] {
  const listed = Array.isArray(files) ? files.slice(0, MOST_LISTED) : [];
  // The reverse of `posix.relative` in `filesOf`: `../Spring fair/media/quay.svg` from `Night
  // market` is `Spring fair/media/quay.svg` again. The list comes from the client, so each path
  // goes through `relOf` once more.
  const paths = listed.map((path) => posix.join(folder, String(path)));
  return paths.flatMap((path) => relOf(workspace, path) ?? []);
}

/**
 * Errors keep a folder from being published, warnings don't. The only errors are those of a folder
 * without a page to show.
 */
async function problemsOf(workspace: Workspace, folder: string): Promise<PublishValidation> {
  const files = (await filesOf(workspace, folder)).map(({ path }) => path);
  const goingOut = files.map((path) => posix.join(folder, path));
  const isFound = foundBeside(workspace, folder, goingOut);
  const pages = files.filter((path) => isHtmlName(path) && !path.startsWith('../'));
  if (pages.length === 0) {
    // `noPages` means that no HTML file lies there at all; `onlyByLink` that there are some, but
    // none that goes out with this folder, as with an inner folder that is unlisted.
    const isEmpty = !(await sitesOf(workspace).filesIn(folder)).some(({ path }) => isHtmlName(path));
    return { errors: [{ code: isEmpty ? 'noPages' : 'onlyByLink' }], warnings: [] };
  }
  const missing = await Promise.all(
    pages.map((page) => problemsOn(workspace, folder ? `${folder}/${page}` : page, page, isFound)),
  );
  const warnings: PublishProblem[] = missing.flat();
  return { errors: [], warnings: mainPageOf(pages) ? warnings : [{ code: 'noMainPage' }, ...warnings] };
}

/**
 * The blank before `type` keeps `data-type` from matching, and `[^<>]*` keeps the search within
 * one tag.
 */
const FILE_FIELD = /<input\b[^<>]*\stype\s*=\s*["']?file\b/i;
/**
 * Meant for the text right after `<form`. An address with a scheme or with two slashes in front
 * counts as another site, one like `send.php` doesn't.
 */
const TO_ANOTHER_SITE = /^[^>]*\saction\s*=\s*(?:["']\s*)?(?:[a-z]+:|\/\/)/i;

/** Whether a form that is sent to the workspace asks for files. What a tool of the page opens for itself is no matter. */
function takesFiles(html: string): boolean {
  return html
    .split(/<form(?=[\s>])/i)
    .slice(1)
    .some((form) => !TO_ANOTHER_SITE.test(form) && FILE_FIELD.test(form.split(/<\/form/i, 1)[0]!));
}

/**
 * Tells of a path that a link leads to whether visitors find anything there, once this goes out, too. A folder shows its pages, and a
 * page is found without its ending.
 */
function foundBeside(
  workspace: Workspace,
  rel: string,
  goingOut: readonly string[],
): (path: string) => boolean {
  const seen = new Set([...sitesOf(workspace).seenBeside(rel), ...goingOut]);
  // Goes through a copy, because the set grows meanwhile. `Night market/Flyer/index.html` adds
  // `Night market/Flyer` and `Night market`.
  for (const path of [...seen]) {
    if (!isHtmlName(path)) continue;
    for (let folder = parentRel(path); folder && !seen.has(folder); folder = parentRel(folder))
      seen.add(folder);
  }
  // A link to `prices` is found by way of `prices.html`.
  return (path) => seen.has(path) || seen.has(`${path}.html`) || isLiveByItself(workspace, path);
}

/**
 * `isFound` tells what visitors find, `brings` what goes out with the page, where nobody looks at a list. What is closed to whoever asks
 * counts as missing: that it is there is nothing that they may know.
 */
async function problemsOn(
  { store }: Workspace,
  rel: string,
  file: string,
  isFound: (path: string) => boolean,
  brings: (path: string) => Promise<boolean> = async () => true,
): Promise<PublishProblem[]> {
  if (!isHtmlName(rel)) return [];
  const html = await store.read(rel);
  const { beside, named, linked } = await usedFiles(html, rel);
  const wanted = [...beside, ...named];
  // Whether it may be seen is asked first, so a closed file is settled before anything else is
  // looked up. Without `brings`, everything counts as going along, which suits a folder, where
  // there is a list to look at.
  const there = await Promise.all(
    (await filesThere(store.root, wanted)).map(
      async (path) => isSeen(store, path) && (await brings(path)) && store.exists(path),
    ),
  );
  // Counted as a difference: of two pictures, one closed and one that doesn't exist, none passes,
  // which makes 2. The number gives no hint which is which.
  const count = wanted.length - there.filter(Boolean).length;
  const dead = linked.filter((path) => !isFound(path)).length;
  return [
    ...(count ? [{ code: 'missingMedia' as const, file, count }] : []),
    ...(dead ? [{ code: 'deadLinks' as const, file, count: dead }] : []),
    ...(takesFiles(html) ? [{ code: 'takesFiles' as const, file }] : []),
  ];
}

/** Switches of the page that the request names by its drive path. */
function changing(switches: Record<string, (workspace: Workspace, rel: string, isOn: boolean) => unknown>) {
  return signedIn(async ({ workspaces, person, json }: PersonsCall) => {
    const { filePath, ...wanted } = await json();
    const [slug, ...below] = segmentsOf(String(filePath));
    const workspace = workspaces.find((one) => one.slug === slug);
    const rel = workspace && relOf(workspace, below.join('/'));
    // An unknown workspace, a missing right and a missing page are answered alike. "" is refused,
    // too, as it names no page.
    if (!rel || !mayPublish(person, workspace) || !(await workspace.store.exists(rel))) {
      return refusal(404, 'There is no such page');
    }
    const now = await whenFollowed(workspace.store, rel);
    const changed: Record<string, boolean> = {};
    // Goes by the known switches, not by what was sent, so other names in the body have no effect.
    // One that is missing or no boolean is skipped, and the answer holds just what was changed.
    for (const [name, change] of Object.entries(switches)) {
      const isOn = wanted[name];
      if (typeof isOn !== 'boolean') continue;
      await change(workspace, now, isOn);
      changed[name] = isOn;
    }
    return Object.keys(changed).length ? changed : refusal(400, 'Nothing to change');
  });
}

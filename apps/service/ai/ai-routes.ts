// The AI routes: a sample reply that streams slowly enough to be watched, the marker of a generation, and the records
// that the shell sends. A build goes on when its window has gone, and is written here. Asked to take its time, the sample
// AI writes ten times as slowly.
import { setTimeout as wait } from 'node:timers/promises';
import type { LinkSyncRoutes } from '#shared/documents/intelligence/routes.ts';
import { afterMove, leafOf, parentOf } from '#shared/files/drive-path.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import { designWornBy } from '#shared/page/making/kit-request.ts';
import type { KitPick } from '#shared/service/designs.ts';
import type { DraftAnswer } from '#shared/service/draft.ts';
import type {
  AiContext,
  AiRecordRoutes,
  AiRequest,
  AiStreamEvent,
  GenerationRoutes,
  GenJobEvent,
  GenMarker,
  GenTarget,
} from '#shared/service/generation.ts';
import type { Person } from '../accounts/people.ts';
import { kitReviewOf } from '../admin/template-kits/kit-review.ts';
import { type Area, type Routes, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { eventStream } from '../serving/event-stream.ts';
import { refusal } from '../serving/refusal.ts';
import { roleAt as accessAt } from '../sharing/shared-folders.ts';
import type { WorkspaceBelonging } from '../workspaces/belongings.ts';
import { ByPlace, placeAt } from '../workspaces/by-place.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { DesignChoices } from './design-choices.ts';
import { Drafts } from './drafts.ts';
import { explainerRoutes } from './explainers/explainer-routes.ts';
import { type RunProgress, runsOf } from './generation-runs.ts';
import { intakeRoutes } from './intake/intake-routes.ts';
import { materialRoutes, materialsFor, passMaterials } from './materials.ts';
import { PageBeingWritten } from './page-being-written.ts';
import { linkSyncRoute } from './page-intelligence/link-sync.ts';
import { mainPageAlone, type SampleReply, sampleReply, siteReply } from './sample-replies.ts';
import { siteUnder } from './sample-site.ts';
import { dressedPage, withDesign } from './worn-design.ts';

/** Awaited before each piece of a reply, with how much of it has been sent, from 0 to 1. Failing fails the reply. */
export type AiPace = (sent: number, request: AiRequest) => Promise<unknown>;

/**
 * Characters in one piece, unless the sample reply brings a size of its own.
 */
const PIECE = 24;
/**
 * The wait is longest before the first piece. 240 characters are ten pieces of 24 and take 700 + 9
 * × 70 = 1330 ms.
 */
export const WATCHABLE: AiPace = (sent) => wait(sent === 0 ? 700 : 70);

/**
 * Only asks that somebody is signed in; what was sent isn't looked at.
 */
const unread = signedIn(() => undefined);

/**
 * Sets up what the routes share. A marker holds the state of one generation: generate() writes it,
 * the marker routes read or cancel it, and followed() corrects its path when files move. Runs,
 * drafts and design choices are kept beside it, by path. All of this lives as long as the area,
 * not as long as a request.
 */
export function aiArea(world: World): Area {
  const { workspaces, rooms, options } = world;
  const pace = options.aiPace ?? WATCHABLE;
  /** Both of the folder and of the page. */
  const markers = new ByPlace<GenMarker>();
  const markerAt = (path: string) => {
    const place = placeAt(workspaces, path);
    return place ? markers.get(place) : undefined;
  };
  /** Those that are at work. Each knows where its page lies by now. */
  const atWork = new Set<GenMarker>();
  const runs = runsOf(world);
  world.people.onRemoved(({ id }) => runs.forget(id));
  world.adopted.push((guest, person) => passMaterials(world, guest, person));
  const kits = kitReviewOf(world);
  const drafts = new Drafts();
  const designs = new DesignChoices();
  // The first part of a path is the address of its workspace, so a path is only good as long as
  // that address is.
  const workspaceOf = (path: string) => workspaces.find(({ slug }) => slug === path.split('/')[0]);
  /** Whoever has no more of a workspace than something to read hears nothing of what others ask for there. */
  const roleAt = (path: string, person: Person) => {
    // A role given in the workspace itself counts, even VIEWER. Without one, VIEWER through a
    // shared folder is turned into undefined, while any higher role stays.
    const workspace = workspaceOf(path);
    const role = workspace && accessAt(workspace, path, person);
    return workspace?.roles[person.id] || role !== 'VIEWER' ? role : undefined;
  };
  // No role at all is treated like VIEWER, so an unknown path can't be written to either.
  const mayWrite = (path: string, person: Person) => (roleAt(path, person) ?? 'VIEWER') !== 'VIEWER';

  async function beginPage(marker: GenMarker, page: string): Promise<PageBeingWritten> {
    const { store } = workspaceOf(marker.resolvedFilePath!)!;
    return PageBeingWritten.begin(store, store.following(store.relOf(marker.resolvedFilePath)), page);
  }

  /** False where it has been thrown away meanwhile. */
  async function finishPage(filePath: string, page: PageBeingWritten): Promise<boolean> {
    const workspace = workspaceOf(filePath)!;
    const { place } = page;
    // Looks at where the page lies now, and also whether it is still there: finishing it would
    // otherwise bring back a page that somebody has removed.
    if (isInTrash(place) || !(await workspace.store.stat(place))) return false;
    await rooms.savedBy(workspace, place, () => page.finish());
    return true;
  }

  async function addPage(folderPath: string, name: string, content: string): Promise<void> {
    const workspace = workspaceOf(folderPath)!;
    const { store } = workspace;
    // A file that already has this name isn't overwritten; the new one gets a number in brackets
    // or the like. The message below therefore names the path that was really created.
    const { rel } = await store.createFile(store.relOf(folderPath), name, {
      content,
      ensureUnique: true,
      uniqueStyle: 'paren',
    });
    world.changed(workspace, { type: 'created', filePath: store.keyOf(rel) });
  }

  // Makes one reply from beginning to end: mark the target, settle the design, settle the plan and
  // the names, stream the text, then finish the page and add the others. There are waits in
  // between, so after each of them it has to ask again whether the work is still wanted and where
  // the page lies.
  async function generate(
    asked: AiRequest,
    person: Person,
    send: (event: AiStreamEvent) => void,
  ): Promise<void> {
    const { genTarget, newFileName, originalPrompt } = asked.context;
    // An existing page, or a new name in the target folder. It is the path at the beginning; later
    // steps read the one on the marker.
    const resolvedFilePath = genTarget?.filePath ?? (newFileName && `${genTarget?.folderPath}/${newFileName}`);
    const marker: GenMarker = {
      status: 'generating',
      resolvedFilePath,
      aiPrompt: asked.messages[0]?.content,
      originalPrompt,
    };
    // The same object is stored for the folder and for the page, so a change through one path is
    // seen through the other.
    for (const path of pathsOf(genTarget)) {
      const place = placeAt(workspaces, path);
      if (place) markers.set(place, marker);
    }
    // From here on followed() keeps the path on the marker up to date.
    atWork.add(marker);
    // At 10, the wait before each piece is repeated ten times: 7 seconds before the first and 0.7
    // before each of the others at the usual pace.
    const turns = /take your time/i.test(asked.messages[0]?.content ?? '') ? 10 : 1;
    let run: RunProgress | undefined;
    try {
      // Cancelling means changing the status. Nothing is interrupted; the steps below ask for it
      // and stop by themselves.
      const isWanted = () => marker.status === 'generating';
      // The run can cancel too, but only while the work goes on, so that a finished or failed
      // marker keeps its status.
      run = runs.begin(asked, () => {
        if (isWanted()) marker.status = 'cancelled';
      });
      const kit = await designOf(asked, run, isWanted);
      // It may have got another name while the design was chosen.
      const folder = resolvedFilePath ? parentOf(marker.resolvedFilePath!) : genTarget?.folderPath;
      if (kit === 'parked') {
        // Nobody chose a design in time. The stream ends here without an end event, and the marker
        // says what it was waiting for.
        Object.assign(marker, { status: 'cancelled', stopPhase: 'awaiting_choice' });
        return run.parked();
      }
      run.waitsFor('draft');
      // A design that was picked goes before the folder's own, which is only looked for when there
      // is none.
      const like = !kit && genTarget && folder ? await ownDesign(folder) : undefined;
      const worn = like ? { slug: designWornBy(like)! } : kit;
      const sample = sampleReply(grounded(asked, person));
      // Whoever was given this page alone puts none beside it.
      const isAlone = sample.site && resolvedFilePath && !mayWrite(parentOf(marker.resolvedFilePath!), person);
      // The plan comes before the names, because somebody may change which pages there are while
      // looking at it.
      const plain = isAlone
        ? mainPageAlone(sample.site!)
        : await asNamed(await planned(sample, asked, folder, isWanted), marker);
      const reply = await withDesign(plain, worn, like, kits.kit);
      const { text, page, others = [], piece = PIECE } = reply;
      run.waitsFor(undefined);
      // The run gets the whole text at once, and is then told in the loop how far it has been
      // sent.
      run.writes(text);
      // Null when the reply has no page or the request names no existing one. The text is then
      // only streamed, and nothing is written here.
      const begun = page && genTarget?.filePath ? await beginPage(marker, page) : null;
      /** Also until their right to the page is taken back. */
      const goesOn = () => {
        // Asked before each piece, at the page's present path, so that taking the right away stops
        // the writing midway.
        if (isWanted() && begun && !mayWrite(marker.resolvedFilePath!, person)) marker.status = 'cancelled';
        return isWanted();
      };
      // 62 characters in pieces of 24 start at 0, 24 and 48; the last piece has 14.
      for (let at = 0; at < text.length && goesOn(); at += piece) {
        for (let turn = 0; turn < turns; turn++) await pace(at / text.length, asked);
        run.wrote(at);
        await begun?.look();
        send({ type: 'chunk', text: text.slice(at, at + piece) });
      }
      // Asked once more after the last wait: a cancellation that came with the last piece must
      // still keep the page from being finished.
      if (!goesOn()) return;
      const filePath = marker.resolvedFilePath!;
      // Null where no page was begun, false where it is gone, true where it was finished. Only
      // false makes the marker cancelled further down.
      const isThere = begun && (await finishPage(filePath, begun));
      // The right to the folder is looked at again, since it may have changed during the writing.
      // The main page stays even if the others can't be put beside it.
      const isFull = isThere && mayWrite(parentOf(marker.resolvedFilePath!), person);
      for (const { name, html } of isFull ? others : [])
        await addPage(parentOf(marker.resolvedFilePath!), name, html);
      // Nothing is to be opened that was thrown away.
      marker.status = isThere === false ? 'cancelled' : 'done';
      // The run is told before the end event goes out.
      if (marker.status === 'done') await run.made();
      send({ type: 'end' });
    } catch (error) {
      // A failure is put on the marker and sent as an event, so that both the open window and
      // whoever asks later hear of it.
      const { message } = error as Error;
      Object.assign(marker, { status: 'error', error: message });
      send({ type: 'error', message });
    } finally {
      // Reached on every way out, also when parked or cancelled. The marker stays findable by its
      // place but is no longer moved by hand. `run` is undefined if beginning it has failed.
      atWork.delete(marker);
      run?.ended(marker.status ?? 'error', marker.error);
    }
  }

  /** What was given along with a request is told after it. */
  function grounded(asked: AiRequest, person: Person): AiRequest {
    const given = materialsFor(world, person, asked.context.materialIds);
    if (given.length === 0) return asked;
    // The names are put in brackets below, so brackets of their own are taken out.
    const names = given.map(({ name }) => name.replaceAll(/[()]/g, '')).join(', ');
    const lines = given.flatMap(({ words }) => words.split(/\s*\n\s*/)).filter((line) => line.trim());
    const told = `Collected data (${names}):\n${lines.join('\n')}\n\n`;
    // Only the last message gets the data, and as a copy: the request itself, which the run and
    // the pace were given, stays as it was.
    const messages = asked.messages.map((message, at, all) =>
      at === all.length - 1 ? { ...message, content: `${message.content}\n\n${told}` } : message,
    );
    return { ...asked, messages };
  }

  // Answers the design to use, undefined for none, or 'parked' when the work should stop until
  // somebody chooses.
  async function designOf(
    { context }: AiRequest,
    run: RunProgress,
    isWanted: () => boolean,
  ): Promise<AiContext['kit'] | 'parked'> {
    const { kit, awaitsDesign, genTarget } = context;
    const { designWaitMs } = options;
    if (!genTarget) return kit;
    // Whoever was given a page alone may name nothing else.
    const folderPath = String(genTarget.folderPath ?? parentOf(String(genTarget.filePath)));
    // Nothing to wait for: there is a design already, none is awaited, or the service has no
    // waiting time set. A waiting time of 0 still asks.
    if (kit || !awaitsDesign || designWaitMs === undefined) {
      designs.begin(folderPath);
      return kit;
    }
    run.waitsFor('design');
    const pick = await designs.ask(folderPath, designWaitMs, isWanted);
    // A pick without a slug means going on without a kit, and the folder's own design may then be
    // used.
    return pick === 'parked' ? pick : pick?.slug ? { ...pick, slug: pick.slug } : undefined;
  }

  /** A page of the folder in its design, where the person wants that kept. */
  async function ownDesign(folderPath: string): Promise<string | undefined> {
    const store = designs.keepsItsOwn(folderPath) ? workspaceOf(folderPath)?.store : undefined;
    return store && dressedPage(store, store.relOf(folderPath));
  }

  /** A site whose plan somebody can look at is written as they want it. */
  async function planned(
    reply: SampleReply,
    { context }: AiRequest,
    folder: string | undefined,
    isWanted: () => boolean,
  ): Promise<SampleReply> {
    if (!reply.site || !folder || !context.genTarget || !context.showsDraft) return reply;
    // The plan may come back changed, so the reply is built anew from it. `isWanted` goes along so
    // that the wait can tell when the work was cancelled.
    return siteReply(await drafts.ask(folder, reply.site, isWanted));
  }

  /** In a folder with other files, the pages of a site get other names. */
  async function asNamed(reply: SampleReply, { resolvedFilePath }: GenMarker): Promise<SampleReply> {
    const store = reply.site && resolvedFilePath && workspaceOf(resolvedFilePath)?.store;
    if (!store) return reply;
    // The first page of a site is its main one and takes the name of the page asked for; only the
    // others need a free name.
    const [, ...others] = reply.site!;
    const folder = store.relOf(parentOf(resolvedFilePath));
    // Settled before any text is sent, as the reply is built from the named pages. The files are
    // created much later, so addPage asks for a free name once more.
    const names = others.map(({ name }) => store.uniqueName(folder, name, 'paren'));
    return siteReply(siteUnder(reply.site!, [leafOf(resolvedFilePath), ...(await Promise.all(names))]));
  }

  /** What gets another path while it is made is finished there, and found there later. What is thrown away isn't. */
  function followed(workspace: Workspace): WorkspaceBelonging {
    const ofMarkers = markers.followed('generations', workspace);
    const { store } = workspace;
    return {
      ...ofMarkers,
      // Until then, whatever is finished would make the old folder anew.
      turn: 'first',
      moved(from, to, isFile) {
        // Paths aren't changed for a move to the trash, neither here nor on the markers.
        // finishPage finds the page there and leaves it alone.
        if (isInTrash(to)) return;
        const [old, now] = [store.keyOf(from), store.keyOf(to)];
        runs.moved(old, now);
        drafts.moved(old, now);
        designs.moved(old, now);
        // Finished markers aren't in this set; they are found through their place, which is moved
        // below.
        for (const marker of atWork) {
          const path = marker.resolvedFilePath;
          if (path) marker.resolvedFilePath = afterMove(path, old, now);
        }
        return ofMarkers.moved(from, to, isFile);
      },
    };
  }

  return {
    routes: {
      'GET /ai/gen/draft': signedIn(({ person, query }) => {
        const folderPath = query.get('folderPath') ?? '';
        // Only somebody who may write can report a change to the draft. A reader gets the draft
        // all the same, as if nothing had been said.
        const isChanged = query.get('isChanged') === 'true' && mayWrite(folderPath, person);
        return roleAt(folderPath, person) ? drafts.get(folderPath, isChanged) : refusal(404, 'Not Found');
      }),
      'POST /ai/gen/draft': signedIn(async ({ person, json }) => {
        const { folderPath, answer } = await json();
        // A missing path becomes the word "undefined", which is refused like any path without a
        // workspace.
        const path = String(folderPath);
        return mayWrite(path, person)
          ? { success: drafts.answer(path, answer as DraftAnswer) }
          : refusal(403, 'You can only read here');
      }),
      'POST /ai/gen/template-kit': signedIn(async ({ person, json }) => {
        const pick = (await json()) as Partial<KitPick>;
        const folderPath = String(pick.folderPath ?? '');
        return mayWrite(folderPath, person)
          ? designs.tell({ ...pick, folderPath })
          : refusal(403, 'You can only read here');
      }),
      'POST /ai/stream': signedIn(async ({ person, json }) => {
        // A request without a context gets an empty one, so that the lines below can read from it.
        const asked = { context: {}, ...((await json()) as Partial<AiRequest>) } as AiRequest;
        const { messages, context } = asked;
        // They are counted and listed later, with everybody else's.
        if (!Array.isArray(messages) || !messages.every((one) => typeof one?.content === 'string'))
          return refusal(400, 'The request has no message');
        // Who waits for a page hears only of what is made by somebody who may write there.
        if (context.filePath !== undefined && !mayWrite(String(context.filePath), person))
          context.filePath = undefined;
        // Recorded before the target is checked, so a request that is refused below is among them,
        // but after the path above was taken out.
        runs.askedBy(person.id, asked);
        // The folder and the page must both be writable. Without a target the list is empty and
        // the request passes: plain questions need no right to write.
        const isAllowed = pathsOf(asked.context.genTarget).every((target) => mayWrite(target, person));
        return isAllowed
          ? eventStream<AiStreamEvent>((send) => generate(asked, person, send))
          : refusal(403, 'You can only read here');
      }),
      'GET /ai/gen/marker': signedIn(({ person, query }) => {
        const path = query.get('filePath') ?? '';
        // Without a role the answer is the same as where nothing was generated, so it doesn't give
        // away that there is something.
        return (roleAt(path, person) && markerAt(path)) || { status: null };
      }),
      'DELETE /ai/gen/marker': signedIn(({ person, query }) => {
        const path = query.get('filePath') ?? '';
        const marker = mayWrite(path, person) ? markerAt(path) : undefined;
        // Only work in progress is cancelled, and generate() notices at its next check. The answer
        // is success in any case, also where there was nothing to cancel.
        if (marker?.status === 'generating') marker.status = 'cancelled';
        return { success: true };
      }),
      'POST /ai/gen/save': signedIn(async ({ person, json }) => {
        const { filePath = '' } = ((await json()) as { genTarget?: GenTarget }).genTarget ?? {};
        // Nothing is saved here, because generate() has already written the page. The answer only
        // says whether that was completed, with 1 or 0 as the number written.
        const success = mayWrite(filePath, person) && markerAt(filePath)?.status === 'done';
        return { success, written: Number(success) };
      }),
      'GET /ai/gen/runs': signedIn(({ person, query }) => ({
        runs: runs.list(person.id, query.get('id')).filter(({ filePath }) => roleAt(filePath ?? '', person)),
      })),
      'GET /ai/gen/job': signedIn(({ person, query }) => {
        const path = query.get('filePath') ?? '';
        // Checked before the stream is opened, while a status can still be sent.
        if (!roleAt(path, person)) return refusal(404, 'Not Found');
        return eventStream<GenJobEvent>((send) => runs.follow(path, send));
      }),
      'GET /ai/gen/stage-estimate': signedIn(() => ({ avgMs: 6000 })),
      ...intakeRoutes(options, runs),
      ...explainerRoutes(world, runs),
      ...linkSyncRoute(mayWrite),
      ...materialRoutes(world),
      'POST /ai/activity-log': unread,
      'POST /ai/element-edit-event': unread,
      'POST /ai/element-edit/capture': unread,
      'POST /ai/intake/cancel': unread,
    } satisfies RoutesFor<GenerationRoutes & AiRecordRoutes & LinkSyncRoutes> & Routes,
    belongings: (workspace) => [followed(workspace)],
  };
}

function pathsOf(target: GenTarget | undefined): string[] {
  // The folder comes before the page. Without a target the list is empty, so callers need no check
  // of their own.
  return [target?.folderPath, target?.filePath].filter((path) => path !== undefined);
}

// Plays how a computer looks for an ask where nobody has shared anything: among the person's own sample files.
import type { LookHit, LookView, SourcesVerbs } from '#shared/teammate/records/elsewhere.ts';
import { HOME, ME } from '../world/cast.ts';
import { type FoundSample, findInLibrary } from '../world/find-in-library.ts';
import { kindOf } from '../world/make-world.ts';
import { mockRefusal } from '../world/refusals.ts';
import { sampleBytes } from '../world/sample-bytes.ts';
import type { World } from '../world/world.ts';

const LOOKING_MS = 2500;
const DAY_MS = 24 * 3600_000;
const MOST_HITS = 5;
const SURE = 0.9;
const PLACES = ['Documents', 'Desktop', 'Downloads', 'Pictures'];

/**
 * What a window sees of a look, and where it looks: the name of a top folder, or HOME for the
 * whole computer.
 */
interface Look extends LookView {
  place: string;
}

/** A window awaits each answer, whether it takes time or not. */
type Played = { [Verb in keyof SourcesVerbs]: (of: never) => unknown };

/**
 * There is one look for each ask, held in the map and changed in place as it goes from looking to
 * done or ended. The callback changed tells the windows to ask for the view again.
 */
export function lookElsewhere(world: World, changed: () => void): Played {
  const looks = new Map<string, Look>();
  const received = (targetId: string) => world.st.received.find(({ target }) => target.id === targetId);

  // The library is imported only when something is looked for, so the demo can open without it.
  async function found(text: string, place: string): Promise<FoundSample[]> {
    const { sampleLibrary } = await import('../library/sample-library.ts');
    // Only the person's own files count. A place covers its subfolders too: a file in
    // Documents/Taxes belongs to Documents.
    const files = sampleLibrary(world.t0).filter(
      ({ owner, folder }) => owner === ME && (place === HOME || folder.split('/')[0] === place),
    );
    return findInLibrary(text, files, world.now()).slice(0, MOST_HITS);
  }

  // The flags are left out when they don't hold, instead of being false. Only the first hit can be
  // sure, and its score has to be above 0.9; exactly 0.9 isn't enough.
  async function hitOf({ file, score }: FoundSample, at: number): Promise<LookHit> {
    const { ref, name, folder, days, sensitive } = file;
    return {
      ref,
      name,
      folder,
      size: (await sampleBytes(world, { ref, name })).bytes.length,
      mtimeMs: world.t0 - days * DAY_MS,
      kind: kindOf(name),
      ...(sensitive?.length && { isPrivate: true }),
      ...(at === 0 && score > SURE && { isSure: true }),
    };
  }

  // The look stays in the map with its reason, so a window can still show how it ended. Its hits
  // are emptied, so nothing can be sent from it any more.
  function end(targetId: string, ended: NonNullable<LookView['ended']>): Look | null {
    const look = looks.get(targetId);
    if (look) Object.assign(look, { state: 'ended', ended, hits: [] });
    changed();
    return look ?? null;
  }

  return {
    async suggest({ text }: { text: string }) {
      // The counts come back in the order of PLACES, which lets the next step match them by
      // position. Each is at most five, as found cuts its list there.
      const counts = await Promise.all(PLACES.map((place) => found(text, place)));
      const suggestions = PLACES.map((name, at) => ({
        id: `place-${name}`,
        kind: 'folder',
        name,
        ...(counts[at]!.length > 0 && { likely: counts[at]!.length }),
      })).slice(0, 3);
      return { state: 'offer', suggestions: [...suggestions, { id: 'computer', kind: 'computer', name: '' }] };
    },
    async grant({ targetId, suggestionId }: { targetId: string; suggestionId: string }) {
      const ask = received(targetId);
      if (!ask) throw mockRefusal('no such request', { status: 404 });
      // The reverse of the ids that suggest gives out: place-Documents becomes Documents, and
      // computer becomes HOME.
      const place = suggestionId === 'computer' ? HOME : suggestionId.replace(/^place-/, '');
      const look: Look = { state: 'looking', hits: [], place, files: 0 };
      // A second look for the same ask takes the place of the first, whose timer then fills an
      // object that the map no longer holds.
      looks.set(targetId, look);
      changed();
      world.after(LOOKING_MS, async () => {
        const hits = await Promise.all((await found(ask.text, place)).map(hitOf));
        // The look may have been closed during the wait or the search. Without this check it would
        // turn from ended back to done, with hits.
        if (look.ended) return;
        Object.assign(look, { hits, files: 4210, ms: LOOKING_MS, state: 'done' });
        changed();
      });
      // A copy, so the answer still says looking when the timer changes the kept object.
      return { ...look };
    },
    view: ({ targetId }: { targetId: string }) => structuredClone(looks.get(targetId) ?? null),
    end: ({ targetId }: { targetId: string }) => end(targetId, 'closed'),
    async send({ targetId, ref, confirmed }: { targetId: string; ref: string; confirmed?: true }) {
      const ask = received(targetId);
      const look = looks.get(targetId);
      const hit = look?.hits.find((one) => one.ref === ref);
      // Ended looks have no hits, so sending a second time ends here too.
      if (!ask || !look || !hit) throw mockRefusal('FILE_GONE', { status: 404, code: 'FILE_GONE' });
      // A private file needs a second call with confirmed; until then nothing has changed.
      if (hit.isPrivate && !confirmed) throw mockRefusal('NEEDS_CONFIRM (409)', { code: 'NEEDS_CONFIRM' });
      Object.assign(ask.target, { status: 'SENT', decidedAt: new Date(world.now()).toISOString() });
      end(targetId, 'sent');
      // Only a single folder is offered for sharing afterwards, never the whole computer.
      const isPlace = look.place !== HOME;
      // Has an effect although the look has ended: it is still the object in the map, so the next
      // view carries the offer.
      Object.assign(look, { shareOffer: isPlace, ...(isPlace && { shareName: look.place }) });
      world.emit({ type: 'update', askId: ask.id, targetId, status: 'SENT' });
    },
    share({ targetId }: { targetId: string }) {
      const [look, ask] = [looks.get(targetId), received(targetId)];
      if (!look || !ask) return;
      // A firm's people are in none of the person's teams.
      const firm = ask.connection?.id;
      const path = `${HOME}/${look.place}`;
      // A folder that is already shared is neither added again nor announced.
      if (!world.st.folders.some((folder) => folder.path === path)) {
        world.st.folders = [
          ...world.st.folders,
          {
            path,
            name: look.place,
            audience: 'team',
            mode: 'ask',
            workspaceIds: firm ? [] : [ask.workspaceId],
            ...(firm && { connectionIds: [firm] }),
            indexed: 4210,
            total: 4210,
            indexing: false,
            lastIndexedAt: new Date(world.now()).toISOString(),
            error: null,
          },
        ];
        // Hearers get a copy and so can't change the world's own list.
        world.emit({ type: 'folders', folders: structuredClone(world.st.folders) });
      }
      // The offer is used up, also when the folder was there before.
      look.shareOffer = false;
    },
    activity: () => ({
      looking: [...looks].flatMap(([targetId, { state }]) => (state === 'looking' ? [targetId] : [])),
    }),
  };
}

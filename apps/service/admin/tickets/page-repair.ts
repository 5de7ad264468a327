// Mending a page in its owner's place. What is applied is what the preview has shown, and nothing else: in the page itself, for
// everybody who has it open, and in the copies that people see on the web.
import type { RepairDone, RepairEdit, RepairedPlace, RepairPreview } from '#shared/service/admin/repair.ts';
import { RevisionConflict } from '../../../desktop/main/workspace/write-fence.ts';
import type { Person } from '../../accounts/people.ts';
import { isLiveByItself } from '../../publishing/main-page.ts';
import { sitesOf } from '../../publishing/published-sites.ts';
import type { World } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import type { Place } from '../../workspaces/belongings.ts';
import { pageIdOf } from '../../workspaces/page-id.ts';
import { auditOf } from '../audit.ts';
import { repairedText } from './repaired-text.ts';

const MOST_PLACES = 500;
/** So many previews are remembered. */
const MOST_SHOWN = 200;

export interface Repair {
  by: Person;
  edits: readonly RepairEdit[];
  reason: string;
  dryRun: boolean;
}

export function pageRepair(world: World) {
  /** The places that a preview has shown, by who has asked for which edits where. */
  const shown = new Map<string, string>();

  return async (place: Place, repair: Repair): Promise<RepairPreview | RepairDone | Response> => {
    try {
      return await world.rooms.savedBy(place.workspace, place.rel, () => run(place, repair));
    } catch (error) {
      if (error instanceof RevisionConflict) return changedMeanwhile();
      throw error;
    }
  };

  async function run(
    { workspace, rel }: Place,
    { by, edits, reason, dryRun }: Repair,
  ): Promise<RepairPreview | RepairDone | Response> {
    const { store } = workspace;
    const sites = sitesOf(workspace);
    const { text, revision } = await store.readWithRevision(rel);
    const draft = repairedText(text, edits);
    const [missing] = draft.missing;
    if (missing !== undefined) return refusal(409, `“${missing}” isn’t on the page. Nothing was changed.`);
    if (draft.places.length > MOST_PLACES)
      return refusal(400, `That would change ${draft.places.length} places. Say more exactly what to find.`);
    const live: RepairedPlace[][] = [];
    await sites.changeLive(rel, (html) => {
      const { places } = repairedText(html, edits);
      if (places.length > 0) live.push(places);
      return null;
    });
    const about = pageIdOf(store.keyOf(rel));
    const question = JSON.stringify([by.id, workspace.id, rel, edits]);
    const found = JSON.stringify([draft.places, live]);
    if (dryRun) {
      // What is looked for is shown with the words around it, whoever's page it is.
      auditOf(world).add({ by: by.id, about, did: 'look', why: reason });
      shown.delete(question);
      shown.set(question, found);
      if (shown.size > MOST_SHOWN) shown.delete(shown.keys().next().value!);
      return {
        preview: [...draft.places, ...onlyLive(live, draft.places)],
        editsApplied: edits.length,
        bytesBefore: Buffer.byteLength(text),
        bytesAfter: Buffer.byteLength(draft.text),
        wouldRepublish: live.length > 0 || isLiveByItself(workspace, rel),
      };
    }
    if (shown.get(question) !== found) return changedMeanwhile();
    auditOf(world).add({ by: by.id, about, did: 'repair', why: reason });
    await store.write(rel, draft.text, revision, { keepsVersion: true });
    shown.delete(question);
    const republished = await sites.changeLive(rel, (html) => {
      const copy = repairedText(html, edits);
      return live.some((places) => isSame(places, copy.places)) ? copy.text : null;
    });
    return {
      versionCreated: (await store.versions.times(rel)).length,
      republished: republished || isLiveByItself(workspace, rel),
    };
  }
}

/** Places that the page itself no longer has, or has elsewhere. */
function onlyLive(live: readonly RepairedPlace[][], own: readonly RepairedPlace[]): RepairedPlace[] {
  const others = live.flat().filter((place) => !own.some((one) => isSame(one, place)));
  return others.map((place) => ({ ...place, isLive: true }));
}

const isSame = (a: unknown, b: unknown): boolean => JSON.stringify(a) === JSON.stringify(b);

function changedMeanwhile(): Response {
  return refusal(409, 'Nothing was changed: the page isn’t as the preview has shown it.');
}

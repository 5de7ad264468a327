// The area "sources": an ask found nothing in the shared folders, and its person lets this computer look elsewhere, once. Whose
// ask it is, and what it says, is taken from the agent's own record. A window names only what it was offered for that ask.
import { basename } from 'node:path';
import { isId } from '#shared/teammate/patterns.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { LookEnd, SourcesVerbs } from '#shared/teammate/records/elsewhere.ts';
import { ruleForPath } from '#shared/teammate/rules/decide.ts';
import { mediaTypeOf } from '../../local-api/media-types.ts';
import type { AgentCore, FoundFile } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { cutFor } from '../answering/make-offer.ts';
import type { Verbs } from '../areas.ts';
import { checkFolder } from '../folders/check-folder.ts';
import { ruledAsk } from '../rules/ask-journal.ts';
import type { UnderstoodAsk } from '../search/understood-ask.ts';
import { beginLook, folderToShare, type Look } from './looks.ts';
import { isKeptPrivate, leftOut, type Place, placesFor, whyNoLook } from './places.ts';

const AN_HOUR = 6;
const HOUR_MS = 3600_000;

interface Offered {
  places: Place[];
  reading: UnderstoodAsk;
}

interface Sent {
  /** Who could ask there: a team, or a firm alone. */
  team: string;
  firm: string | undefined;
  /** Null where it can't be shared. */
  folder: string | null;
}

type Answers = {
  [Verb in keyof SourcesVerbs]: (
    given: unknown,
  ) => ReturnType<SourcesVerbs[Verb]> | Promise<ReturnType<SourcesVerbs[Verb]>>;
};

export function sourcesVerbs(core: AgentCore): Verbs {
  const { answering, desk, folders, search, person } = core;
  const offered = new Map<string, Offered>();
  const looks = new Map<string, Look & { root: string; ask: ReceivedAsk }>();
  const sent = new Map<string, Sent>();
  let begun: number[] = [];

  /** When the next one may begin; null for now. */
  function nextAt(): number | null {
    begun = begun.filter((at) => at > Date.now() - HOUR_MS);
    return begun.length < AN_HOUR ? null : begun[0]! + HOUR_MS;
  }

  const peopleOf = ({ requester }: ReceivedAsk) => ({
    asker: requester.displayName,
    asked: person.displayName,
  });

  function forget(targetId: string, why: LookEnd): void {
    offered.delete(targetId);
    looks.get(targetId)?.end(why);
    looks.delete(targetId);
  }

  /** Who can ask in a folder that has a rule was decided with more care than a press can take. */
  async function shareable(root: string, file: FoundFile): Promise<string | null> {
    const folder = folderToShare(root, desk.home, file);
    if (ruleForPath(folders.list(), folder)) return null;
    return checkFolder(core, folder).then(
      () => folder,
      () => null,
    );
  }

  core.service?.on((event) => {
    if (event.type !== 'update') return;
    const { targetId, status } = event.data;
    if (!isId(targetId)) return;
    // Whoever has answered it on another device needs no look any more.
    if (ENDS.has(status)) forget(targetId, 'closed');
    // It is to be decided again: the file hasn't gone.
    else if (status === 'OFFERED') sent.delete(targetId);
  });

  const answers: Answers = {
    async suggest(given) {
      const targetId = targetOf(given);
      const ask = await answering.unanswered(targetId);
      if (!ask) return { state: 'none', suggestions: [] };
      const again = nextAt();
      if (again !== null) return { state: 'rate-limited', suggestions: [], again };
      const reading = await search.understand(ask.text, ask.createdAt);
      const places = await placesFor(core, ask, reading, peopleOf(ask));
      // Another window may still show those of before.
      const known = offered.get(targetId);
      for (const place of places) {
        const same = known?.places.find(({ kind, path }) => kind === place.kind && path === place.path);
        if (same) place.id = same.id;
      }
      if (known) Object.assign(known, { places, reading });
      else offered.set(targetId, { places, reading });
      return { state: 'offer', suggestions: places.map(({ path: _, ...suggestion }) => suggestion) };
    },

    async grant(given) {
      const targetId = targetOf(given);
      const { suggestionId } = Object(given) as { suggestionId?: unknown };
      const offer = offered.get(targetId);
      const place = offer?.places.find(({ id }) => id === suggestionId);
      if (!offer || !place) throw new AgentError('NOT_OFFERED', 403);
      const { reading } = offer;
      const isCalledOff = () => offered.get(targetId) !== offer;
      const root = place.path ?? (await desk.pickFolder('Look in a folder'));
      if (root === null || isCalledOff()) return null;
      const ask = await answering.unanswered(targetId);
      if (!ask) throw new AgentError('AlreadyDecided', 409);
      const why = place.kind === 'computer' ? null : await whyNoLook(core, ask, root);
      if (why) throw new AgentError(why, 409);
      const others = await leftOut(core, ask, root);
      const own = await core.folder('.');
      // The person may have gone back while the service was asked.
      if (isCalledOff()) return null;
      if (nextAt() !== null) throw new AgentError('RATE_LIMITED', 429);
      begun.push(Date.now());
      forget(targetId, 'closed');
      sent.delete(targetId);
      const asker = ruledAsk(core, ask, false);
      const look = beginLook(core, {
        root,
        name: place.kind === 'computer' ? '' : basename(root),
        others,
        places: { home: desk.home, own },
        ask: reading,
        people: peopleOf(ask),
        shown(found) {
          const free = found.filter((file) => !core.rules.locks(file, asker));
          return free.slice(0, cutFor(free, reading));
        },
      });
      looks.set(targetId, { ...look, root, ask });
      return look.view();
    },

    view(given) {
      const targetId = targetOf(given);
      const { folder } = sent.get(targetId) ?? {};
      if (folder === undefined) return looks.get(targetId)?.view() ?? null;
      const share = folder !== null && { shareOffer: true, shareName: basename(folder) };
      return { state: 'ended', hits: [], ended: 'sent', ...share };
    },

    end(given) {
      const targetId = targetOf(given);
      const { reason } = Object(given) as { reason?: unknown };
      const look = looks.get(targetId);
      if (reason === 'stop') {
        look?.stop();
        return look?.view() ?? null;
      }
      sent.delete(targetId);
      forget(targetId, reason === 'not-here' ? reason : 'closed');
      return look?.view() ?? null;
    },

    async send(given) {
      const targetId = targetOf(given);
      const { ref, confirmed } = Object(given) as { ref?: unknown; confirmed?: unknown };
      const look = looks.get(targetId);
      const file = typeof ref === 'string' ? look?.file(ref) : null;
      if (!look || !file) throw new AgentError('gone', 409);
      // What wasn't read yet may hold anything.
      const isHarmless = !file.sensitive?.length && !file.partial && file.sha256 !== '';
      if (!isHarmless && confirmed !== true) throw new AgentError('NEEDS_CONFIRM', 409);
      const { path, name, sizeBytes = 0, modifiedAt = '', kind = 'file', sha256, papers, sensitive } = file;
      // Its folder may have been closed since.
      if (await isKeptPrivate(core, path)) throw new AgentError('KEPT_PRIVATE', 409);
      const folder = await shareable(look.root, file);
      await answering.sendFound(targetId, {
        ref: file.ref,
        path,
        name,
        type: mediaTypeOf(name).replace(/;.*/, ''),
        sizeBytes,
        modifiedAt,
        kind,
        sha256,
        ...(papers && { papers }),
        ...(sensitive && { sensitive }),
      });
      const { workspaceId: team, via, connection } = look.ask;
      sent.set(targetId, { team, firm: via === 'connection' ? connection?.id : undefined, folder });
      forget(targetId, 'sent');
    },

    /** Its person is asked each time, and nobody but those who have asked now can ask there. */
    async share(given) {
      const targetId = targetOf(given);
      const { team, firm, folder } = sent.get(targetId) ?? {};
      if (!team || !folder) throw new AgentError('NOT_OFFERED', 403);
      // Closed since, with more care than a press can take.
      if (await isKeptPrivate(core, folder)) throw new AgentError('KEPT_PRIVATE', 409);
      const rule = await folders.add(folder, { workspaceIds: firm ? [] : [team] });
      if (firm) {
        const connectionIds = [...new Set([...(rule.connectionIds ?? []), firm])];
        await folders.update(rule.path, { connectionIds });
      }
      sent.delete(targetId);
    },

    activity: () => ({ looking: [...looks].flatMap(([id, look]) => (look.isLooking() ? id : [])) }),
  };
  return { ...answers };
}

/** As the asked person hears of it. What is sent from here ends with the look itself. */
const ENDS = new Set<unknown>(['DECLINED', 'CANCELLED', 'EXPIRED', 'SENT'] satisfies string[]);

function targetOf(given: unknown): string {
  const { targetId } = Object(given) as { targetId?: unknown };
  if (!isId(targetId)) throw new AgentError('NO_ASK', 404);
  return targetId;
}

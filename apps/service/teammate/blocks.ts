// Whom people don't want to hear of any more. What a blocked person asks or sends is refused here, whatever their program
// shows.
import { type BlockReason, REASONS } from '#shared/teammate/records/blocks.ts';
import type { BlockRoutes } from '#shared/teammate/routes.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import { type PersonsCall, type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { endTarget } from './ended-asks.ts';
import type { TeammateWorld } from './teammate-area.ts';
import type { KeptBlocks } from './teammate-store.ts';

/**
 * Upper limit handed to cutWhole for the text of a report; the text is trimmed first, so spaces at
 * its ends don't count towards it.
 */
const WORDS_MAX = 2000;
const DONE = { success: true } as const;

/**
 * Two lists are kept for each person, people and gifts, and both are changed by the same helper.
 * Only blocking in the people list also ends what was approved and may file a report.
 */
export function blockRoutes(world: TeammateWorld): RoutesFor<BlockRoutes> {
  const { store, people } = world;
  const { blocks } = store;

  // Returns a refusal, or undefined when the list was changed, so that callers can write `??
  // DONE`. Only blocking checks that the other person exists and isn't the caller; unblocking
  // skips this, so an entry can still be taken off when its person is no longer found.
  function change(
    { person, param }: PersonsCall,
    list: keyof KeptBlocks,
    isBlocked: boolean,
  ): Response | undefined {
    const userId = param('user');
    const other = people.find('id', userId);
    if (isBlocked && (!other || userId === person.id)) return refusal(404, 'No such person');
    const theirs = (blocks.value[person.id] ??= { people: [], gifts: [] });
    // Any earlier entry goes first, so a person stands at most once in a list. Blocking somebody
    // again moves them to the front with a new time.
    const others = theirs[list].filter((one) => one.userId !== userId);
    const entry = { userId, displayName: other?.displayName ?? '', createdAt: new Date().toISOString() };
    theirs[list] = isBlocked ? [entry, ...others] : others;
    blocks.keep();
    return undefined;
  }

  /** Also what was to go later, or without having been asked for. What nobody has decided yet is only hidden. */
  function sendNothingMore({ person, param }: PersonsCall): void {
    // Looks through the asks that the blocked person has made and ends the caller's own target in
    // each, if it is APPROVED. A gift becomes CANCELLED, anything else DECLINED; targets with
    // another status stay as they are.
    for (const ask of store.asks.value) {
      if (ask.from !== param('user')) continue;
      const own = ask.targets.find(({ ownerId }) => ownerId === person.id);
      if (own?.status === 'APPROVED') endTarget(world, ask, own, ask.gift ? 'CANCELLED' : 'DECLINED');
    }
  }

  return {
    'GET /teammate/blocks': signedIn(({ person }) => ({
      people: (blocks.value[person.id]?.people ?? []).map((one) => ({ ...one, avatarUrl: null })),
    })),
    'PUT /teammate/blocks/:user': signedIn(async (call) => {
      // Object() turns a missing or null report into an empty object, so a body of {} blocks
      // without reporting.
      const { reason, words } = Object((await call.json()).report) as { reason?: unknown; words?: unknown };
      const refused = change(call, 'people', true);
      if (refused) return refused;
      sendNothingMore(call);
      // An unknown reason doesn't undo the block: it is in force by now, and the answer merely
      // says reported: false.
      const reported = REASONS.includes(reason as BlockReason);
      if (reported) {
        store.reports.value.push({
          by: call.person.id,
          about: call.param('user'),
          reason: reason as BlockReason,
          words: typeof words === 'string' ? cutWhole(words.trim(), WORDS_MAX) : '',
          createdAt: new Date().toISOString(),
        });
        store.reports.keep();
      }
      return { reported };
    }),
    'DELETE /teammate/blocks/:user': signedIn((call) => change(call, 'people', false) ?? DONE),

    'GET /teammate/gift-blocks': signedIn(({ person }) => ({
      people: (blocks.value[person.id]?.gifts ?? []).map(({ userId, displayName }) => ({
        userId,
        displayName,
      })),
    })),
    'PUT /teammate/gift-blocks/:user': signedIn((call) => change(call, 'gifts', true) ?? DONE),
    'DELETE /teammate/gift-blocks/:user': signedIn((call) => change(call, 'gifts', false) ?? DONE),
  };
}

// What several of a person's computers have found is one list to the person: the best first, nothing twice.
import { valueKey } from '../../../asks/fields/value-forms.ts';
import { TEAMMATE_LIMITS } from '../../../crypto/teammate-limits.ts';
import type { OfferAnswer, OfferCandidate, OfferPlaintext } from '../../records/offers.ts';
import { pickRef } from './pick-ref.ts';

export interface OpenedList {
  agentDeviceId: string;
  /** Its name. */
  computer: string;
  plain: OfferPlaintext;
}

/** One computer's list keeps all that it says. Of several, the computer that offers the first row judges the list. */
export function mergeOffers(lists: readonly [OpenedList, ...OpenedList[]]): OfferPlaintext {
  const [{ agentDeviceId, plain }, ...others] = lists;
  const candidates = others.length ? mergeCandidates(lists) : lists.flatMap((list) => rowsOf(list, false));
  const answers = mergeAnswers(lists);
  const shown = { candidates, ...(lists.some((list) => list.plain.answers) && { answers }) };
  if (!others.length) return { ...plain, agentDeviceId, ...shown };

  const { v, askId, targetId } = plain;
  const said = <Name extends keyof OfferPlaintext>(name: Name) =>
    lists.find((list) => list.plain[name] !== undefined)?.plain[name];
  const [fieldAsk, held] = [said('fieldAsk'), said('held')];
  const asking = lists.find((list) => list.plain.which);
  const which = asking?.plain.which;
  const judge = lists.find((list) => list.agentDeviceId === candidates[0]?.agentDeviceId)?.plain;
  const { decision, rulesGen, whole } = judge ?? {};
  const rev = judge?.rev === undefined ? undefined : Math.max(...lists.map((list) => list.plain.rev ?? 0));
  const tookMs = Math.max(...lists.map((list) => list.plain.tookMs ?? 0));
  return {
    v,
    askId,
    targetId,
    ...shown,
    ...(fieldAsk && { fieldAsk }),
    ...(held && { held }),
    ...(which && {
      which: {
        ...which,
        options: which.options.map(({ label, refs }) => ({
          label,
          refs: refs.map((ref) => pickRef(asking.agentDeviceId, ref, true)),
        })),
      },
    }),
    ...(rev !== undefined && { rev }),
    ...(decision && { decision }),
    ...(rulesGen !== undefined && { rulesGen }),
    // A whole is sent as it was counted for its own revision.
    ...(whole && rev === judge?.rev && { whole }),
    ...(tookMs > 0 && { tookMs }),
  };
}

function rowsOf({ agentDeviceId, plain }: OpenedList, ofSeveral: boolean): OfferCandidate[] {
  return plain.candidates.map((row) => ({
    ...row,
    ref: pickRef(agentDeviceId, row.ref, ofSeveral),
    agentDeviceId,
  }));
}

function mergeCandidates(lists: readonly OpenedList[]): OfferCandidate[] {
  const ranked = lists
    .flatMap((list) => inOwnOrder(rowsOf(list, true)))
    .toSorted((a, b) => b.weight - a.weight)
    .map(({ row }) => row);
  const seen = new Map<string, string>();
  const rows = ranked.filter(({ name, sha256, agentDeviceId }) => {
    if (!sha256) return true;
    const file = `${sha256} ${name}`;
    const first = seen.get(file);
    if (first === undefined) seen.set(file, agentDeviceId!);
    // The same file on another computer; a computer's own list may hold a file twice.
    return first === undefined || first === agentDeviceId;
  });
  // Each computer suggests its best without knowing of the others: only one of them is followed.
  const suggesting = rows.find(({ preselect }) => preselect)?.agentDeviceId;
  return rows
    .slice(0, TEAMMATE_LIMITS.maxMergedCandidates)
    .map(({ preselect, ...row }) =>
      preselect && row.agentDeviceId === suggesting ? { ...row, preselect } : row,
    );
}

/** A computer knows more than its scores say, as which file is the newest: none of its rows comes before one that it put higher. */
function inOwnOrder(rows: readonly OfferCandidate[]): { row: OfferCandidate; weight: number }[] {
  let weight = Infinity;
  return rows.map((row) => {
    weight = Math.min(weight, row.score ?? 0);
    return { row, weight };
  });
}

/** Equal values are one row that names the other computers; different ones of one party are marked. */
export function mergeAnswers(lists: readonly OpenedList[]): OfferAnswer[] {
  const rows = new Map<string, OfferAnswer & { computer: string; alsoOn: string[] }>();
  for (const { agentDeviceId, computer, plain } of lists) {
    for (const answer of plain.answers ?? []) {
      const ref = pickRef(agentDeviceId, answer.ref, lists.length > 1);
      const row = { ...answer, ref, agentDeviceId, computer, alsoOn: [] as string[] };
      const key = `${groupOf(row)}\0${valueKey(row.fieldId, row.value)}`;
      const held = rows.get(key);
      if (!held) rows.set(key, row);
      else if (held.agentDeviceId !== agentDeviceId) {
        const [kept, other] = row.agreeing > held.agreeing ? [row, held] : [held, row];
        const names = new Set([...held.alsoOn, other.computer]);
        names.delete(kept.computer);
        rows.set(key, { ...kept, alsoOn: [...names] });
      }
    }
  }
  const merged = [...rows.values()];
  const values = Map.groupBy(merged, groupOf);
  const answering = lists.filter(({ plain }) => plain.answers?.length).length;
  return (answering > 1 ? merged.toSorted((a, b) => b.agreeing - a.agreeing) : merged)
    .slice(0, TEAMMATE_LIMITS.answersMax)
    .map(({ alsoOn, ...row }) => ({
      ...row,
      ...(alsoOn.length > 0 && { alsoOn }),
      ...(values.get(groupOf(row))!.length > 1 &&
        (row.partyMatch !== 'none' || !row.party) && { conflict: true as const }),
    }));
}

/** What can have only one value. */
function groupOf({ fieldId, party = '' }: OfferAnswer): string {
  return `${fieldId}\0${party.toLowerCase()}`;
}

// What was chosen of an offered list, and whether it may go: nothing that wasn't offered for this ask, and nothing that has
// changed since.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type {
  AnswerPlaintext,
  ChoiceAnswer,
  ChoicePlaintext,
  ChoiceRef,
  ChoiceV2Plaintext,
} from '#shared/teammate/records/offers.ts';
import { cleanItem } from '#shared/teammate/sealed/answer.ts';
import type { AgentCore, OrderedFile } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import type { ChosenFiles, OfferedList } from './offered-lists.ts';

/** Of a choice that another device of the person has sealed. Fails with a `SendFailure` as its code. */
export async function chosenBy(
  core: AgentCore,
  ask: ReceivedAsk,
  list: OfferedList,
  choice: ChoicePlaintext | ChoiceV2Plaintext,
): Promise<ChosenFiles> {
  const { files, offer } = list;
  const { from = '' } = choice;
  const answered = choice.v === 1 && offer?.answers?.find(({ aref }) => aref === choice.answer?.aref);
  const refs = choice.v === 2 ? choice.refs.map(({ ref }) => ref) : [choice.ref];
  const { head, uv } = choice.v === 2 ? choice : {};
  if (head) await core.devices.heardHead(head, from);
  // A lost phone that is still signed in must not fetch what is private.
  const isPrivate = [...refs, ...(answered ? [answered.ref] : [])].some(
    (ref) => Object.hasOwn(files, ref) && files[ref]!.isPrivate,
  );
  if (isPrivate && ask.requester.userId === core.person.userId) {
    const about = { askId: ask.id, targetId: ask.target.id, refs };
    const isUnlocked = core.settings.ownUnlock && uv && (await core.devices.unlockedFor(from, uv, about));
    if (!isUnlocked) throw new AgentError('uv-required', 403);
  }
  if (choice.v === 2)
    return choice.whole ? wholeSet(list, choice.rev) : { files: choice.refs, mode: choice.mode };
  if (!choice.answer) return { files: [{ ref: choice.ref, sha256: '' }], mode: 'item' };
  return { files: [], mode: 'item', ...answerOf(core, ask, list, choice.answer, from) };
}

/** Exactly what was counted for that list. */
export function wholeSet({ whole, offer, files }: OfferedList, rev: number): ChosenFiles {
  if (!whole || rev !== offer?.rev) throw new AgentError('changed', 409);
  return { files: whole.map((ref) => ({ ref, sha256: files[ref]?.sha256 ?? '' })), mode: 'item' };
}

/** An answer with the file that it was read in. */
export function answerOf(
  core: AgentCore,
  ask: ReceivedAsk,
  list: OfferedList,
  choice: ChoiceAnswer,
  by: string,
): Pick<ChosenFiles, 'answer' | 'source'> {
  const source = list.offer?.answers?.find(({ aref }) => aref === choice.aref)?.ref;
  return { answer: answerFor(core, ask, list, choice, by), ...(source && { source }) };
}

/** The value as it is delivered. `by` is the device on which it was approved. */
export function answerFor(
  { device, settings, person }: AgentCore,
  { id: askId, target }: ReceivedAsk,
  { offer }: OfferedList,
  { aref, edited, hideName }: ChoiceAnswer,
  by: string,
): AnswerPlaintext {
  const found = offer?.answers?.find((answer) => answer.aref === aref);
  const item =
    found &&
    cleanItem({
      fieldId: found.fieldId,
      value: edited ?? found.value,
      edited: edited !== undefined && edited !== found.value,
      validated: edited === undefined && found.validated !== false,
      source: { name: hideName ? null : found.sourceName, ...(found.docDate && { docDate: found.docDate }) },
      agreeing: Math.min(found.agreeing, 999),
    });
  if (!item) throw new AgentError('gone', 409);
  return {
    v: 1,
    askId,
    targetId: target.id,
    items: [item],
    computer: settings.deviceName,
    agentDeviceId: device.id,
    approvedBy: { userId: person.userId, deviceId: by },
    approvedAt: new Date().toISOString(),
  };
}

/** The file is as it was offered. */
export async function unchanged(
  core: AgentCore,
  { files }: OfferedList,
  { ref, sha256 }: ChoiceRef,
): Promise<OrderedFile> {
  const offered = Object.hasOwn(files, ref) ? files[ref] : undefined;
  const here = offered && (await core.search.read(ref));
  if (!offered || !here) throw new AgentError('gone', 409);
  const isSame = here.sizeBytes === offered.sizeBytes && here.modifiedAt === offered.modifiedAt;
  if (!isSame || (sha256 && offered.sha256 && sha256 !== offered.sha256)) throw new AgentError('changed', 409);
  return { ref, sha256: offered.sha256, ...(offered.item && { item: offered.item }) };
}

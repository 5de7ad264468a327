// What the person has sent, in the words of the thread: as it was sent a moment ago, or as this device remembers it.
import { present } from '#shared/teammate/clean/values.ts';
import type { SentLedger, SentRecord } from '../../../core/asks/sent-ledger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { OfferSlot } from '../../model/model-state.ts';
import type { DecisionNote, SendNote } from '../thread-env.ts';

/** Keeps what went for a target. The picked row decides which file it was: two of an offer may have the same name. */
export function remember(
  ledger: SentLedger,
  slot: OfferSlot | undefined,
  targetId: string,
  { title, number, ref }: DecisionNote,
  now = Date.now(),
): void {
  if (!title && !number) return;
  const rows = slot?.state === 'opened' ? slot.offer.candidates : [];
  const row = ref ? rows.find((one) => one.ref === ref) : title && rows.find(({ name }) => name === title);
  const record: SentRecord = {
    ...(ledger.get(targetId) && NOTHING),
    targetId,
    name: title ?? '',
    at: now,
    ...(number && { number }),
  };
  if (row) {
    const { kind, sizeBytes, folder, modifiedAt, agentDeviceId } = row;
    Object.assign(record, present({ kind, sizeBytes, folder, modifiedAt, ref: row.ref, agentDeviceId }));
  } else record.ref = ref ?? '';
  ledger.put(record);
}

/** Of what was to go before, and didn't, nothing may stay. */
const NOTHING = {
  number: '',
  kind: '',
  sizeBytes: 0,
  folder: '',
  modifiedAt: '',
  agentDeviceId: '',
  more: 0,
} satisfies Partial<SentRecord>;

export function noteOf(record: SentRecord | null, t: Translate): SendNote | null {
  if (!record) return null;
  const { name, more, number } = record;
  const title = name && more ? t('teammate.main.sentFile.andMore', { name, count: String(more) }) : name;
  return { ...(title && { title }), ...(number && { number }) };
}

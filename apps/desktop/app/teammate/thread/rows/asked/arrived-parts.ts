// An answer may hold several files: in one delivery, or in one for each. All of them are told of.
import type { TeammateTarget } from '#shared/teammate/records/asks.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { FileSlot } from '../../../model/model-state.ts';

export interface ArrivedParts {
  /** The delivery that the answer names. */
  slot: FileSlot | undefined;
  files: ReceivedFile[];
  /** Alternatives, of which one is to be kept. */
  isChoice: boolean;
}

export function arrivedParts(
  { delivery, deliveryIds = [] }: Pick<TeammateTarget, 'delivery' | 'deliveryIds'>,
  slots: Readonly<Record<string, FileSlot>>,
): ArrivedParts {
  const ids = deliveryIds.length ? deliveryIds : delivery ? [delivery.id] : [];
  const files = ids.flatMap((id) => {
    const slot = slots[id];
    return slot?.state === 'ready' ? (slot.file.entries ?? [slot.file]) : [];
  });
  return {
    slot: delivery ? slots[delivery.id] : undefined,
    files,
    isChoice: files.length > 1 && files.every(({ isOption }) => isOption),
  };
}

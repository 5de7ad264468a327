// What is worth asking next, as chips above the field.
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { FileSlot } from '../../model/model-state.ts';
import type { TeammateThread, ThreadExtItem, ThreadItem } from '../view-model/thread.ts';
import { neighbourOf } from './series.ts';

export interface Hint {
  icon: 'folder' | 'page';
  label: string;
  /** The ask that it offers. */
  text: string;
}

export interface HintGroup {
  label: string;
  chips: Hint[];
}

export interface HintInputs {
  th: Pick<TeammateThread, 'sent' | 'received'>;
  /** In the order of time. */
  items: readonly (ThreadItem | ThreadExtItem)[];
  hasDock: boolean;
  isBlocked: boolean;
  /** Folders that may be asked for. */
  examples: readonly string[];
  files: Readonly<Record<string, FileSlot>>;
  t: Translate;
  locale: string;
  now: Date;
}

/**
 * The last row of one of these types decides. An ask that went out after an arrival therefore ends
 * the hints for that arrival, while rows of other types are passed over.
 */
const TOLD = ['arrival', 'ask-out', 'couldnt'];

export function hintsFor(inputs: HintInputs): HintGroup | null {
  const { th, items, hasDock, isBlocked, examples, files, t, locale, now } = inputs;
  if (hasDock || isBlocked) return null;
  // Asks already sent in this thread, in the form in which offers are compared with them.
  const asked = new Set(th.sent.map(({ text }) => plain(text)));
  const group = (label: string, chips: Hint[]): HintGroup | null => {
    // If all chips were asked for before, the group is null, so a label never stands alone.
    const fresh = chips.filter(({ text }) => !asked.has(plain(text)));
    return fresh.length ? { label: t(label), chips: fresh } : null;
  };

  if (!th.sent.length && !th.received.length) {
    const chips = examples.map((folder): Hint => {
      const text = t('teammate.thread.try.ask', { folder });
      return { icon: 'folder', label: t('teammate.thread.try.inFolder', { folder }), text };
    });
    return group('teammate.thread.hints.try', chips);
  }

  const last = items.findLast(({ type }) => TOLD.includes(type)) as ThreadItem | undefined;
  // The hints belong to an arrival that is still the newest; after anything else that `TOLD` names
  // there are none.
  if (last?.type !== 'arrival' || !last.newest) return null;
  const { ask, target } = last;
  // Without a delivery or a slot there is neither an error nor an answer, and the neighbours are
  // offered without waiting for the file.
  const slot = target.delivery ? files[target.delivery.id] : undefined;
  if (slot?.state === 'error') return null;
  const answer = slot?.state === 'ready' ? slot.file.answer : undefined;
  // An answer ends the choice here, even if its source has no name and the result is null.
  if (answer) return group('teammate.thread.hints.next', sourceOf(answer, t));
  const neighbour = (step: -1 | 1, label: string): Hint[] => {
    const found = neighbourOf(ask.text, step, locale, now);
    return found ? [{ icon: 'page', label: t(label, { label: found.label }), text: found.text }] : [];
  };
  // The earlier period comes first. For "lease from 2024" that is 2023 and then 2025, as long as
  // 2025 has begun.
  return group('teammate.thread.hints.notQuite', [
    ...neighbour(-1, 'teammate.thread.chip.instead'),
    ...neighbour(1, 'teammate.thread.chip.too'),
  ]);
}

/** The file in which a value was found. */
function sourceOf({ items: [item] }: NonNullable<ReceivedFile['answer']>, t: Translate): Hint[] {
  const file = item.source.name;
  if (!file) return [];
  const text = t('teammate.thread.askFileNamed', { file });
  return [{ icon: 'page', label: t('teammate.thread.chip.theFile'), text }];
}

/**
 * Both sides of the comparison go through this. Spaces inside the text still count.
 */
function plain(text: string): string {
  return text.trim().toLowerCase();
}

import { fold } from '#shared/text/fold.ts';
import type { PreparedDoc } from '../records/doc-record.ts';
import { topicWords } from './value-asks.ts';

/** The documents that hold every word of the question's topic; undefined where none does. */
export function byTopic(docs: readonly PreparedDoc[], question: string): PreparedDoc[] | undefined {
  const topic = topicWords(question);
  if (topic.length === 0) return [...docs];
  const found = docs.filter(({ rec, lines }) => {
    const text = fold([rec.name.normalize('NFC').replace(/[_.-]+/g, ' '), ...lines].join('\n'));
    const words = new Set(text.match(/[\p{L}\p{N}\p{M}]+/gu));
    // "Bens Pass" is the one that says Ben.
    return topic.every((word) => words.has(word) || words.has(word.replace(/s$/, '')));
  });
  return found.length > 0 ? found : undefined;
}

// What the service, or the program on this computer, says of a failure, in the person's language where that has the sentence.
import { saidKey } from '#shared/service/said.ts';
import { translateStandalone } from '../words/translate.ts';

export function inOwnWords(sentence: string): string {
  if (!sentence.trim()) return sentence;
  const { key, n } = saidKey(sentence);
  return translateStandalone(key, { defaultValue: sentence, ...(n && { n }) });
}

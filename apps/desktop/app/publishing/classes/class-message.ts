// What a teacher sends the class: the link, when it is due, and who still has to answer.
import type { Translate } from '../../core/words/translate.ts';

export interface ClassMessage {
  t: Translate;
  title: string;
  link: string;
  due?: string;
  includeNames: boolean;
  /** The names of those who haven't answered. */
  missing: readonly string[];
}

export function composeClassMessage({ t, title, link, due, includeNames, missing }: ClassMessage): string {
  const names = missing.join(', ');
  return [
    due ? t('giveClass.message.withDue', { title, link, due }) : t('giveClass.message.plain', { title, link }),
    ...(includeNames && names ? [t('giveClass.message.stillToDo', { names })] : []),
    t('giveClass.message.howTo'),
  ].join('\n');
}

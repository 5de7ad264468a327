/*
 * Words a find's band: 'might' names one person, 'moment' wraps the whole list, and any other band
 * gives the bare list.
 */
import type { PeopleBand } from '#shared/asks/records/find-row.ts';
import { wordList } from '../../../core/words/lists.ts';
import type { Translate } from '../../../core/words/translate.ts';

/** Who is seen in a photo, and how surely. */
export function peopleReason(t: Translate, locale: string, { band, names, doubt }: PeopleBand): string {
  const called = (name: string) => (name === 'you' ? t('teammate.people.you') : name);
  // The doubtful name goes first, then the first of names, then an empty one.
  if (band === 'might') return t('teammate.people.band.might', { name: called(doubt ?? names[0] ?? '') });
  const all = wordList(names.map(called), locale);
  return band === 'moment' ? t('teammate.people.band.moment', { names: all }) : all;
}

// "Morgan" is a person, "Morgan Stanley Bank" isn't.

import { foldText } from '#shared/text/fold.ts';
import { VN_FAMILY, VN_GIVEN, VN_MIDDLE } from './given-names.ts';
import { KIN_WORDS } from './kin.ts';

const START = '(?<![\\p{L}\\p{N}])';
const END = '(?![\\p{L}\\p{N}])';
const ORG_WORDS =
  'inc|llc|llp|ltd|corp|corporation|company|co|gmbh|ag|bank|group|partners|associates|holdings|insurance|law firm|clinic|hospital|university|college|school|foundation|institute|agency|studio|studios|bros|brothers|sons|cong ty|ngan hang|tap doan|benh vien|truong|dai hoc|phong kham|quy';

/** Words of organisations, in folded text. */
export const ORG_ANY = new RegExp(`${START}(?:${ORG_WORDS})${END}`, 'u');
/** The end of a folded text that announces a person. */
export const PERSON_TITLE = new RegExp(
  `${START}(?:mr|mrs|ms|miss|dr|prof|professor|sir|madam|uncle|aunt|cousin|anh|chi|em|co|chu|bac|ong|ba|thay)\\.?\\s+$`,
  'u',
);

const CAPITALISED = /^\p{Lu}\p{Ll}/u;
const RUN = /[\p{L}\p{M}]+/gu;
const MOST_LEFT = 3;
const MOST_RIGHT = 2;

/** Whether a folded name stands in a text only as a part of the names of organisations. */
export function onlyOrgNamed(typed: string, name: string): boolean {
  if (typed === '' || name === '' || !ORG_ANY.test(foldText(typed))) return false;
  const text = typed.normalize('NFC');
  const runs = [...text.matchAll(RUN)].map(({ 0: run, index }) => ({
    run,
    f: foldText(run),
    start: index,
    end: index + run.length,
  }));
  const isNameLike = (at: number): boolean => {
    const { run, f } = runs[at]!;
    return (
      CAPITALISED.test(run) ||
      (!KIN_WORDS.has(f) && [VN_FAMILY, VN_GIVEN, VN_MIDDLE].some((names) => names.has(f)))
    );
  };
  const isJoined = (at: number): boolean =>
    at > 0 && at < runs.length && /^[ \t]+$/.test(text.slice(runs[at - 1]!.end, runs[at]!.start));

  let found = false;
  for (const [at, { f, start }] of runs.entries()) {
    if (f !== name) continue;
    if (PERSON_TITLE.test(foldText(text.slice(Math.max(0, start - 30), start)))) return false;
    let left = at;
    while (at - left < MOST_LEFT && isJoined(left) && isNameLike(left - 1)) left--;
    let right = at;
    while (right - at < MOST_RIGHT && isJoined(right + 1) && CAPITALISED.test(runs[right + 1]!.run)) right++;
    const stretch = (from: number, to: number): string => text.slice(runs[from]!.start, runs[to]!.end);
    const stretches = [
      ...runs.slice(left, at + 1).map((_, step) => stretch(left + step, right)),
      ...runs.slice(at, right + 1).map((_, step) => stretch(left, at + step)),
    ];
    if (!stretches.some(orgAround)) return false;
    found = true;
  }
  return found;
}

/** Whether a stretch of names is that of an organisation: one of its words says so. */
export function orgAround(stretch: string): boolean {
  return /\s/.test(stretch) && ORG_ANY.test(foldText(stretch));
}

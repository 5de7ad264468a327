// The words that say what a text is about, without those that every text has.

const SMALL = new Set(
  (
    'about after again also and any are around because been before being but can come could did does down each even every ' +
    'first for from get give goes have her here him his how into its just like make many more most much must new not now off one ' +
    'only other our out over own same she should some such than that the their them then there these they this those through two ' +
    'under until very was way well were what when where which while who will with would you your page document untitled'
  ).split(' '),
);

export function subjectWords(text: string): Set<string> {
  const words =
    text
      .normalize('NFKD')
      .replace(/\p{M}/gu, '')
      .toLowerCase()
      .match(/[\p{L}\p{N}]+/gu) ?? [];
  return new Set(words.filter((word) => (word.length > 2 || /[^\x20-\x7e]/.test(word)) && !SMALL.has(word)));
}

/** How many of the subject words the two texts share. */
export function sharedWords(one: ReadonlySet<string>, other: ReadonlySet<string>): number {
  return [...one].filter((word) => other.has(word)).length;
}

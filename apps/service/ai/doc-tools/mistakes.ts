// Common mistakes in English, and how they are mended.

export interface Mistake {
  key: string;
  original: string;
  suggestion: string;
  reason: string;
  kind: 'spelling' | 'grammar';
}

export function mistakesIn(key: string, text: string): Mistake[] {
  const found: (Mistake & { at: number })[] = [];
  for (const [wrong, right, reason] of GRAMMAR) {
    for (const match of text.matchAll(wrong)) {
      const suggestion = match[0].replace(wrong, right);
      found.push({ key, original: match[0], suggestion, reason, kind: 'grammar', at: match.index });
    }
  }
  for (const match of text.matchAll(/\p{L}+/gu)) {
    const right = SPELLING[match[0].toLowerCase()];
    if (!right) continue;
    const isCapital = match[0][0] !== match[0][0]!.toLowerCase();
    const suggestion = isCapital ? right[0]!.toUpperCase() + right.slice(1) : right;
    const reason = `This word is spelled “${right}”.`;
    found.push({ key, original: match[0], suggestion, reason, kind: 'spelling', at: match.index });
  }
  return found.sort((a, b) => a.at - b.at).map(({ at: _, ...mistake }) => mistake);
}

const SPELLING: Record<string, string> = {
  accomodate: 'accommodate',
  acheive: 'achieve',
  adress: 'address',
  alot: 'a lot',
  apparant: 'apparent',
  arguement: 'argument',
  becuase: 'because',
  begining: 'beginning',
  beleive: 'believe',
  calender: 'calendar',
  comittee: 'committee',
  definately: 'definitely',
  desparate: 'desperate',
  embarass: 'embarrass',
  enviroment: 'environment',
  existance: 'existence',
  foriegn: 'foreign',
  goverment: 'government',
  grammer: 'grammar',
  gaurantee: 'guarantee',
  independant: 'independent',
  knowlege: 'knowledge',
  neccessary: 'necessary',
  noticable: 'noticeable',
  occured: 'occurred',
  ocurred: 'occurred',
  peice: 'piece',
  publically: 'publicly',
  recieve: 'receive',
  recomend: 'recommend',
  refered: 'referred',
  rythm: 'rhythm',
  seperate: 'separate',
  succesful: 'successful',
  teh: 'the',
  thier: 'their',
  tommorow: 'tomorrow',
  truely: 'truly',
  untill: 'until',
  wierd: 'weird',
  wich: 'which',
  writting: 'writing',
};

/** What is wrong, what stands in its place, and why. */
const GRAMMAR: readonly [RegExp, string, string][] = [
  [/\b(could|should|would|must) of\b/g, '$1 have', 'After a word like “could” stands “have”.'],
  [/\b(\p{Ll}{2,}) \1\b/gu, '$1', 'The word stands there twice.'],
  [/\ba ([aeio]\p{L}+)/gu, 'an $1', 'Before a vowel, “a” becomes “an”.'],
  [/\b(more|less) (better|worse|easier|cheaper)\b/g, '$2', 'The word says “more” already.'],
  [/\b(different) then\b/g, '$1 from', 'Things are different from each other.'],
  [/\b(better|worse|more|less|older|rather) then\b/g, '$1 than', 'Comparisons are made with “than”.'],
  [/\b(they|we|you) was\b/g, '$1 were', 'Several people “were”.'],
];

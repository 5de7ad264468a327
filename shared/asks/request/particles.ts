// Grammatical particles, which Japanese sets between words and Korean at their ends.

import { foldText } from '#shared/text/fold.ts';
import { scriptOf } from '../text/scripts.ts';
import type { PhraseHit } from '../words/compile.ts';
import { lexFind } from '../words/lex-readers.ts';
import type { Lexicon } from '../words/lexicon.ts';
import { lexes } from '../words/lexicons.ts';

const SOLID = '[\\p{Script=Han}\\p{Script=Katakana}\\p{Script=Latin}\\p{N}ー]';
const ENDS_SOLID = new RegExp(`${SOLID}$`, 'u');
const BEGINS_SOLID = new RegExp(`^${SOLID}`, 'u');

/** The particles that part two words of a language without spaces. */
export function particleBreaks(lexicon: Lexicon, folded: string): PhraseHit[] {
  if (lexicon.boundary !== 'none') return [];
  return lexFind(lexicon, 'particles', lexicon.particles, folded).filter(
    ({ start, end }) => ENDS_SOLID.test(folded.slice(0, start)) && BEGINS_SOLID.test(folded.slice(end)),
  );
}

/** A word without the particle that it carries. */
export function genericUnparticle(word: string, locales: readonly string[]): string {
  for (const lexicon of lexes(locales)) {
    if (lexicon.boundary !== 'suffix' || lexicon.particles.length === 0) continue;
    if (![...word].some((character) => lexicon.scripts.includes(scriptOf(character) ?? ''))) continue;
    const weak = new Set(lexicon.weakParticles.map(foldText));
    for (const particle of lexicon.particles.toSorted((a, b) => b.length - a.length)) {
      if (!word.endsWith(particle)) continue;
      const stem = word.slice(0, -particle.length);
      const shortest = weak.has(foldText(particle)) ? 3 : 2;
      if ([...stem].length >= shortest && hangulParticleFits(stem, particle)) return stem;
    }
  }
  return word;
}

const AFTER_CONSONANT = new Set(['은', '이', '을', '과', '으로', '이랑', '이나']);
const AFTER_VOWEL = new Set(['는', '가', '를', '와', '랑', '나']);

/** Some Korean particles stand only after a consonant, others only after a vowel. */
function hangulParticleFits(stem: string, particle: string): boolean {
  const code = stem.charCodeAt(stem.length - 1);
  if (code < 0xac00 || code > 0xd7a3) return true;
  const endsInConsonant = (code - 0xac00) % 28 !== 0;
  return endsInConsonant ? !AFTER_VOWEL.has(particle) : !AFTER_CONSONANT.has(particle);
}

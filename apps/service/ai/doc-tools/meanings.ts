// What a few words mean. Of any other, nothing is known.

import type { Definition } from '#shared/service/doc-tools.ts';

export function meaningOf(word: string): Definition {
  const name = word.toLowerCase();
  const known = MEANINGS[name] ?? MEANINGS[name.replace(/(?:e?s|ed|ing)$/, '')];
  return { word, entries: [], synonyms: [], ...known };
}

const MEANINGS: Record<string, Omit<Definition, 'word'>> = {
  salt: {
    entries: [
      {
        partOfSpeech: 'noun',
        meaning: 'White crystals that season food and keep it from spoiling.',
        example: 'A pinch of salt wakes up the dough.',
      },
      {
        partOfSpeech: 'verb',
        meaning: 'To season or preserve with salt.',
        example: 'They salted the fish and packed it in barrels.',
      },
    ],
    synonyms: ['season', 'cure', 'pickle'],
  },
  quay: {
    entries: [
      {
        partOfSpeech: 'noun',
        meaning: 'A wall beside the water where ships are loaded and unloaded.',
        example: 'The stalls stood along the quay.',
      },
    ],
    synonyms: ['wharf', 'pier', 'jetty'],
  },
  trade: {
    entries: [
      {
        partOfSpeech: 'noun',
        meaning: 'The buying and selling of goods.',
        example: 'The trade in salt made the town rich.',
      },
      {
        partOfSpeech: 'noun',
        meaning: 'A craft that somebody has learned.',
        example: 'She is a baker by trade.',
      },
    ],
    synonyms: ['commerce', 'business', 'craft'],
  },
  harbour: {
    entries: [
      {
        partOfSpeech: 'noun',
        meaning: 'A sheltered place on a coast where ships can stay.',
        example: 'The harbour froze over twice that winter.',
      },
    ],
    synonyms: ['port', 'haven'],
  },
};

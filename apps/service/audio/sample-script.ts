// Stands in for a model that writes for the ear: two friends talk about whatever was asked for. A request for a story, a speech
// or a meditation has one voice.

import type { AudioScriptAnswer } from '#shared/service/audio.ts';
import { oneLine } from '#shared/text/one-line.ts';

export function sampleScript(request: string, lang = 'en'): AudioScriptAnswer {
  // A longer wish would be read for minutes.
  const words = oneLine(request.slice(0, 1000));
  const about = /\babout (.+?)[.!?]*$/i.exec(words)?.[1] ?? words.replace(/[.!?]+$/, '');
  const topic = about.slice(0, 90);
  const title = topic.charAt(0).toUpperCase() + topic.slice(1);
  if (/\b(?:story|speech|meditation|narrat\w+)\b/i.test(words))
    return {
      title,
      lang,
      voices: [{ name: 'Narrator', voice: 'woman' }],
      script: `Every evening, one lamp is lit above the harbour.\n\n[pause 1]\n\nTonight it shines for ${topic}.\n\nListen closely, and you will hear the water.`,
    };
  return {
    title,
    lang,
    voices: [
      { name: 'Ada', voice: 'woman' },
      { name: 'Ben', voice: 'man' },
    ],
    script: [
      `Ada: Good evening. Tonight we talk about ${topic}.`,
      'Ben: I have wondered about that for years.',
      '[pause 0.5]',
      'Ada: Then let us begin with what everybody can see from the pier.',
      'Ben: The water, the boats, and a gull that wants my sandwich.',
    ].join('\n'),
  };
}

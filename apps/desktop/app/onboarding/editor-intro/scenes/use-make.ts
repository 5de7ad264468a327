// Something that is made in a scene: its words, and how far it is at the beat of now.
import { useTranslation } from '../../../core/words/provider.tsx';
import type { SceneLoop } from '../../scenes/loop.ts';
import { graphemes, typesLetterByLetter } from '../../scenes/typing.ts';
import type { IntroInput } from '../features.ts';
import type { IntroMoment } from './clock.ts';
import { type Flow, flowOf } from './flow.ts';
import { type Make, makeOf } from './words.ts';

export function useMake(
  m: 'image' | 'video' | 'quiz',
  loop: SceneLoop,
  { phase, R, still }: IntroMoment,
  input: IntroInput,
  prefix = '',
): { make: Make; letters: string[]; flow: Flow } {
  const { t, locale } = useTranslation();
  const make = makeOf(t, m);
  const letters = graphemes(make.word);
  const byLetter = typesLetterByLetter(locale);
  return { make, letters, flow: flowOf(loop, phase, R, still, prefix, letters.length, byLetter, input) };
}

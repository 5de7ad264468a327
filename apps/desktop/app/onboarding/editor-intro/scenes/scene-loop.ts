// The timeline of a card's scene, as long as its words are in the language of the screen.
import type { Translate } from '../../../core/words/translate.ts';
import type { SceneLoop } from '../../scenes/loop.ts';
import { graphemes, typesLetterByLetter } from '../../scenes/typing.ts';
import type { IntroFeature, IntroInput, IntroKind } from '../features.ts';
import { blocksSceneLoop, responsesSceneLoop, suggestSceneLoop } from '../timelines.ts';
import { draftOf, makeOf, sentence } from './words.ts';

export function introSceneLoop(
  t: Translate,
  locale: string,
  feature: IntroFeature,
  kind: IntroKind,
  input: IntroInput,
): SceneLoop {
  const count = (text: string): number => (typesLetterByLetter(locale) ? graphemes(text).length : 1);
  const word = (m: string): number => count(makeOf(t, m).word);
  if (feature === 'suggest') return suggestSceneLoop(count(sentence(t, kind).typed), draftOf(t, kind).length);
  if (feature === 'blocks') return blocksSceneLoop(word('image'), word('video'), input);
  return responsesSceneLoop(word('quiz'), input);
}

// The words that a document's own tools show, for the miniatures of them. They come with the page, not with the app.
import { FRAME_STRINGS, type FrameStringKey, frameTextKey } from '#shared/frame/frame-strings.ts';
import type { Translate } from '../../core/words/translate.ts';

export function frameWord(t: Translate, key: FrameStringKey): string {
  return t(frameTextKey(key), { defaultValue: FRAME_STRINGS[key] });
}

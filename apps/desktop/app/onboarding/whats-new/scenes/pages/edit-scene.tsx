// A word on a page is put in the place of another, and a picture is moved.
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { SceneFrame } from '../../../scenes/frame.tsx';
import { SceneHand } from '../../../scenes/hand.tsx';
import { useTyping } from '../../../scenes/typing.ts';
import { type NewsSceneProps, stepsFor, usePlayedScene } from '../scene.ts';
import { editSceneLoop } from './loops.ts';
import { Landscape, Lines } from './miniature.tsx';

/**
 * Plays two edits on one page: a word is picked and typed over, then a picture is dragged to
 * another place. The new word and the locale set the length of the typed part. The hint sends the
 * hand to the slot at "drag", the same beat that marks the blocks as moved, so hand and picture
 * set off together.
 */
const HINTS = { moves: { drag: 'slot' } };

export function EditScene(props: NewsSceneProps): ReactNode {
  const { t, locale } = useTranslation();
  const word = t('whatsNew.edit.after');
  const loop = useMemo(() => editSceneLoop(stepsFor(word, locale)), [word, locale]);
  const { phase, frame, has, hand } = usePlayedScene(loop, props, HINTS);
  const { shown } = useTyping(loop, phase, word, locale);
  // The caret and the mark on the word last from the press until the typing is done.
  const isWriting = has('press-text') && !has('typed');
  // At "delete-word" the old word leaves and the typed text takes its place, empty at first if no
  // letter has come yet. The pointer has its moving face just as long as the picture is held, from
  // "grab" to "drop".
  return (
    <SceneFrame id="edit" {...frame}>
      <div className="wn-page wn-ed">
        <strong>{t('whatsNew.edit.heading')}</strong>
        <p>
          <span data-aim="text" className="wn-ed-word" data-on={isWriting || undefined}>
            {has('delete-word') ? (
              shown
            ) : (
              <span data-picked={has('select-word') || undefined}>{t('whatsNew.edit.before')}</span>
            )}
            {isWriting && <i className="wn-caret" />}
          </span>
        </p>
        <div className="wn-ed-blocks" data-moved={has('drag') || undefined}>
          <div data-aim="slot">
            <Lines count={4} />
          </div>
          <div data-aim="block" data-held={(has('grab') && !has('drop')) || undefined}>
            <Landscape />
          </div>
        </div>
      </div>
      <SceneHand hand={hand} isMoving={has('grab') && !has('drop')} />
    </SceneFrame>
  );
}

// Two things are made from the "@" menu: a drawn picture, and an explainer video that is then played.
import { Play } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { WaterCycleWide } from '../../tips/scenes/pictures.tsx';
import { Bar } from './bar.tsx';
import { Frame } from './frame.tsx';
import { IntroPage } from './intro-page.tsx';
import { TouchKeys } from './keyboard.tsx';
import { MakeSlot } from './make-slot.tsx';
import { introSceneLoop } from './scene-loop.ts';
import { useMake } from './use-make.ts';
import { type Aim, type IntroSceneProps, useStage } from './use-stage.tsx';

/**
 * Each pair names a beat and the box it aims at, by the key under which the box is found in `at`.
 * The beats of the second thing start with "v-", the prefix given to useMake below. Both "aim-at"
 * and "v-aim-at" go to the same box, as there is one "@" key for both.
 */
const AIMS: readonly Aim[] = [
  ['aim-edit', 'edit'],
  ['aim', 'slot'],
  ['aim-at', 'at'],
  ['aim-row', 'row'],
  ['aim-make', 'go'],
  ['v-aim', 'slot2'],
  ['v-aim-at', 'at'],
  ['v-aim-row', 'row2'],
  ['v-aim-make', 'go2'],
  ['aim-play', 'play'],
];

export function BlocksScene(props: IntroSceneProps): ReactNode {
  const { kind, input, form } = props;
  const { t, locale } = useTranslation();
  // Kept between renders because the stage and both makes read the same loop; it is built anew
  // when the words, the language, the kind or the input change.
  const loop = useMemo(() => introSceneLoop(t, locale, 'blocks', kind, input), [t, locale, kind, input]);
  const stage = useStage('blocks', loop, props, AIMS);
  const { phase, has, at, scrolled } = stage;
  const image = useMake('image', loop, stage, input);
  // The prefix parts the two on one timeline: where the picture looks for "card", the video looks
  // for "v-card".
  const video = useMake('video', loop, stage, input, 'v-');
  // With a finger the keyboard comes up under the page, so both menus open over their lines.
  const above = input === 'touch';
  // Open from each "keyboard" beat until the card of the same thing stands. A reached beat stays
  // reached, so without the second half of each pair the keys would never go down again.
  const isTyping = (has('keyboard') && !has('card')) || (has('v-keyboard') && !has('v-card'));
  // The second slot is mounted at "land", once the picture is finished, so its boxes can't be
  // found before that. The test for a pressed "@" goes by the end of the phase's name and thus
  // fits "press-at" and "v-press-at" alike.
  return (
    <Frame
      {...stage.frame}
      chrome={<Bar t={t} kind={kind} form={form} />}
      hud={
        input === 'touch' && (
          <TouchKeys
            editRef={at.edit}
            atRef={at.at}
            isEditing={has('editing')}
            isOpen={isTyping}
            isAtPressed={phase.endsWith('press-at')}
          />
        )
      }
    >
      <IntroPage t={t} kind={kind} slide={2} homeRef={at.home} pageRef={at.page} scrolled={scrolled}>
        <p>{t('editorIntro.scene.lesson.intro')}</p>
        <div ref={at.pair}>
          <MakeSlot
            {...image}
            t={t}
            above={above}
            slotRef={at.slot}
            menuRef={at.ask}
            rowRef={at.row}
            goRef={at.go}
            built={
              <div className="ei-picture">
                <WaterCycleWide />
              </div>
            }
          />
          {has('land') && (
            <MakeSlot
              {...video}
              t={t}
              above={above}
              slotRef={at.slot2}
              menuRef={at.ask2}
              rowRef={at.row2}
              goRef={at.go2}
              built={
                <div className="ei-picture ei-film" data-playing={has('playing') || undefined}>
                  <WaterCycleWide />
                  <span ref={at.play} className="ei-play" data-pressed={phase === 'press-play' || undefined}>
                    <Play aria-hidden="true" />
                  </span>
                  <i />
                </div>
              }
            />
          )}
        </div>
      </IntroPage>
    </Frame>
  );
}

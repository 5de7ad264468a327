// Introduces the editor: a card for each feature, whose scene plays in a miniature of the page that is open.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog, QuietSheet } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { isRtlLocale } from '../../core/words/locales.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { usePageVisible, usePhoneSheet, usePrefersReducedMotion } from '../scenes/flags.ts';
import { useWrittenThrough } from '../written-through.ts';
import type { IntroCard } from './cards.ts';
import { clampCard } from './cards-at.ts';
import type { IntroFeature, IntroInput, IntroKind } from './features.ts';
import './editor-intro-dialog.css';
import { countIntro, type IntroEvent } from './events.ts';
import { INTRO_SCENES } from './scenes/intro-scenes.ts';
import { useAfterScene } from './use-after-scene.ts';
import { useSwipe } from './use-swipe.ts';

/**
 * Nothing here shows an empty state: `cards` must hold at least one card, because the one on show
 * is read without a check.
 */
export interface EditorIntroDialogProps {
  kind: IntroKind;
  cards: readonly IntroCard[];
  input: IntroInput;
  /** For a look only: nothing is counted. */
  preview: boolean;
  /** The card that it begins with. */
  first?: IntroFeature | null;
  onClose(): void;
  /**
   * Pressing the try button doesn't call `onClose`, so the owner has to take the dialog away
   * itself.
   */
  onTry(feature: IntroFeature): void;
}

export function EditorIntroDialog(props: EditorIntroDialogProps): ReactNode {
  const { kind, cards, input, preview, first, onClose, onTry } = props;
  const { t, locale } = useTranslation();
  // With no `first`, or one that isn't among the cards, `findIndex` gives -1, which is clamped to
  // 0, the first card. This runs on the first render only: a later change of `first` turns
  // nothing.
  const [at, setAt] = useState(() =>
    clampCard(
      cards.findIndex(({ feature }) => feature === first),
      cards.length,
    ),
  );
  const card = cards[at]!;
  const count = cards.length;
  const isPhone = usePhoneSheet();
  const playing = usePageVisible();
  const reduced = usePrefersReducedMotion();

  // `index` is passed when the event concerns a card that isn't on show yet, since `at` keeps its
  // old value until the next render.
  const tell = (event: Pick<IntroEvent, 'action' | 'method'>, index = at): void => {
    const { feature } = cards[index]!;
    if (!preview) countIntro({ ...event, editor: kind, input, card: feature, index, cards: count });
  };
  const close = (method: string): void => {
    tell({ action: 'closed', method });
    onClose();
  };
  const stage = useRef<HTMLDivElement>(null);
  const leavesKeyboard = useWrittenThrough(stage, () => close('writing'));

  /** They turn the cards themselves, or are about to press a button: no other card comes in between. */
  const isLed = useRef(false);
  // Nothing sets this back, so one touch of the footer stops the turning for as long as the dialog
  // is mounted. A ref is enough, as nothing drawn depends on it.
  const lead = (): void => {
    isLed.current = true;
  };
  // With the keyboard, the first key is on its way to a button.
  useEffect(() => {
    const onKey = (): void => {
      isLed.current = true;
    };
    // Listening in the capture phase on the window, it hears keys even if a control inside stops
    // them from going further.
    addEventListener('keydown', onKey, true);
    return () => removeEventListener('keydown', onKey, true);
  }, []);
  // The equality check comes before `lead` and `tell`. With three cards and `at` 2, a swipe
  // onwards asks for 3, is clamped to 2 and ends here: nothing is counted, and the person isn't
  // taken to be leading.
  const turnTo = (next: number, method: string): void => {
    const to = clampCard(next, count);
    if (to === at) return;
    if (method !== 'auto') lead();
    tell({ action: 'card', method }, to);
    setAt(to);
  };
  // `isLed` is read when the callback runs, not when it is handed over, so a key pressed in the
  // meantime still holds the card.
  const goOn = useAfterScene(at, () => !isLed.current && turnTo(at + 1, 'auto'));
  const swipe = useSwipe(isRtlLocale(locale), (by) => turnTo(at + by, 'swipe'));

  // Changing between the two mounts everything inside anew, so the scene starts over; the card and
  // `isLed` live out here and stay.
  const Frame = isPhone ? QuietSheet : QuietDialog;
  const Scene = INTRO_SCENES[card.feature];
  return (
    <Frame
      title={t(card.titleKey)}
      subtitle={<span aria-live="polite">{t(card.bodyKey)}</span>}
      onClose={() => close('dismiss')}
      isUnasked
      leavesKeyboard={leavesKeyboard}
      width={640}
      testId="editor-intro"
      footer={
        <div className="eid-foot" onPointerEnter={lead} onFocus={lead}>
          <small>
            {t(eyebrowKey(kind))}
            {count > 1 && ` · ${t('editorIntro.card', { n: at + 1, count })}`}
          </small>
          {at > 0 && <Button onClick={() => turnTo(at - 1, 'button')}>{t('editorIntro.back')}</Button>}
          {at < count - 1 ? (
            <Button onClick={() => turnTo(at + 1, 'button')}>{t('editorIntro.next')}</Button>
          ) : (
            <Button onClick={() => close('done')}>{t('editorIntro.done')}</Button>
          )}
          <Button
            look="primary"
            testId="editor-intro-try"
            onClick={() => {
              // Counted before the owner is told, and without `close`, so a try isn't counted as a
              // closing too.
              tell({ action: 'try_it' });
              onTry(card.feature);
            }}
          >
            {t(card.tryKey)}
          </Button>
        </div>
      }
    >
      <div ref={stage} className="eid-stage" role="img" aria-label={t(card.altKey)} {...swipe}>
        <Scene
          key={card.feature}
          kind={kind}
          input={input}
          form={isPhone ? 'phone' : 'desk'}
          playing={playing}
          reduced={reduced}
          onDone={goOn}
        />
      </div>
      {card.noteKey && <p className="eid-note">{t(card.noteKey)}</p>}
    </Frame>
  );
}

function eyebrowKey(kind: IntroKind): string {
  return `editorIntro.eyebrow.${kind}`;
}

// What the miniature pages are made of, beside their texts.
import type { CSSProperties, ReactNode } from 'react';
import { AiMark } from '../../../core/kit/marks/ai-mark.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { STILL } from '../../scenes/loop.ts';
import { parts } from './words.ts';

export interface KeyCastProps {
  phase: string;
  R(id: string): boolean;
  t: Translate;
}

/** The key that takes a suggestion. */
export function KeyCast({ phase, R, t }: KeyCastProps): ReactNode {
  return (
    <kbd
      className="ei-key"
      data-on={phase === STILL || R('key-tab') || undefined}
      data-pressed={phase === 'key-tab' || undefined}
    >
      {t('toolDialogs.autocomplete.tab')}
    </kbd>
  );
}

/** The first three slides of a deck, beside the one that is open. */
export function SlideStrip({ active, top = '1.4em' }: { active: number; top?: string }): ReactNode {
  return (
    <div className="ei-strip" style={{ top }}>
      {[1, 2, 3].map((slide) => (
        <span key={slide} data-active={slide === active || undefined}>
          <small>{slide}</small>
          <i />
          <i />
          <i />
        </span>
      ))}
    </div>
  );
}

export function SiteNav({ t }: { t: Translate }): ReactNode {
  return (
    <div className="ei-nav">
      <b>
        <i />
        {t('editorIntro.scene.page.brand')}
      </b>
      {parts(t, 'editorIntro.scene.page.nav', 3).map((link, place) => (
        <span key={place}>{link}</span>
      ))}
    </div>
  );
}

/** Where Vyr can be asked to change a deck. */
export function DeckBox({ t, style }: { t: Translate; style?: CSSProperties }): ReactNode {
  return (
    <div className="ei-deck-box" style={style}>
      <AiMark size={14} />
      {t('changeBar.placeholderDeck')}
    </div>
  );
}

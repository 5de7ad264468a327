// The chat in small, as its scenes draw it. It speaks the words of the real one.
import { ArrowUp, ChevronRight, Plus } from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import { AgentMark, type AgentMarkProps } from '../../../../chat/face/agent-mark.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';

/**
 * Draws the pieces from which the chat scenes are put together: bar, composer, hero, answer row,
 * thinking line and own words. They keep no state; a scene passes flags that it derives from its
 * beats, and the pieces turn them into data attributes, classes or opacity. A flag that is off
 * becomes undefined, since React would write false as data-on="false" and a selector for the bare
 * attribute would still match.
 */
export function ChatBar({ title }: { title: string }): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="wn-win-bar wn-ch-bar" dir="auto">
      <b>{t('chat.rail')}</b>
      <ChevronRight size="1em" />
      <span>{title}</span>
    </div>
  );
}

/**
 * Text and caret are independent: an empty text shows the placeholder, with or without a caret
 * before it.
 */
export interface ComposerProps {
  text: string;
  caret: boolean;
  blink?: boolean;
  canSend?: boolean;
  pressing?: boolean;
  style?: CSSProperties;
  /** In a row of its own above the field. */
  chip?: ReactNode;
  /**
   * The chip is drawn only with this flag, so a scene can pass the chip all the time and switch
   * its row on and off.
   */
  chipRow?: boolean;
  tall?: boolean;
}

/** The hand finds the field as "input", and the button as "send". */
export function Composer(props: ComposerProps): ReactNode {
  const { text, caret, blink, canSend, pressing, style, chip, chipRow, tall } = props;
  const { t } = useTranslation();
  // Without blink the caret is marked as still, also when the prop is left out. Without caret this
  // is false, which React draws as nothing.
  const mark = caret && <i className="wn-caret" data-still={!blink || undefined} />;
  // Parts that are off drop out of the list: with only chipRow set, the class is "wn-ch-comp
  // has-row".
  const look = ['wn-ch-comp', chipRow && 'has-row', tall && 'is-tall'].filter(Boolean).join(' ');
  return (
    <div className={look} style={style}>
      <span className="wn-ch-ground" />
      {chipRow && <div className="wn-ch-chips">{chip}</div>}
      <p className="wn-ch-field" data-aim="input" dir="auto">
        {text ? (
          <>
            {text}
            {mark}
          </>
        ) : (
          <>
            {mark}
            <span>{t('chat.composer.placeholder')}</span>
          </>
        )}
      </p>
      <div className="wn-ch-keys">
        <Plus size="1.4em" />
        <span
          className="wn-ch-send"
          data-aim="send"
          data-lit={canSend || undefined}
          style={{ transform: pressing ? 'scale(0.88)' : undefined }}
        >
          <ArrowUp size="1.2em" strokeWidth={2.6} />
        </span>
      </div>
    </div>
  );
}

export function Hero({ style, look }: { style?: CSSProperties; look?: AgentMarkProps['look'] }): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="wn-ch-hero" style={style} dir="auto">
      <AgentMark size={52} look={look} />
      <strong>{t('chat.hero.plain')}</strong>
    </div>
  );
}

/**
 * Without a face the mark is idle. Scenes hide the whole row by opacity through style, so its
 * content is in the tree before the answer begins.
 */
export function AiRow(props: {
  children: ReactNode;
  style?: CSSProperties;
  face?: AgentMarkProps['activity'];
}): ReactNode {
  return (
    <div className="wn-ch-ai" style={props.style}>
      <AgentMark size={28} activity={props.face ?? 'idle'} />
      <div dir="auto">{props.children}</div>
    </div>
  );
}

/**
 * It stays in the tree when off and only turns transparent.
 */
export function Thinking({ label, on }: { label: string; on: boolean }): ReactNode {
  return (
    <p className="wn-ch-thinking" style={{ opacity: on ? 1 : 0 }} dir="auto">
      <i />
      {label}
    </p>
  );
}

/** What the person has said. */
export function OwnWords({ text, isShown }: { text: string; isShown: boolean }): ReactNode {
  return (
    <p className="wn-ch-own" data-on={isShown || undefined} dir="auto">
      {text}
    </p>
  );
}

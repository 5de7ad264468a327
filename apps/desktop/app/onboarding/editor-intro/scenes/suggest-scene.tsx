// Somebody writes, and takes Vyr's suggestion with Tab.
import { type CSSProperties, type ReactNode, useMemo } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useTyping } from '../../scenes/typing.ts';
import { Bar } from './bar.tsx';
import { Frame } from './frame.tsx';
import { TickMark } from './icons.tsx';
import { IntroPage } from './intro-page.tsx';
import { Caret } from './make-slot.tsx';
import { KeyCast } from './pieces.tsx';
import { introSceneLoop } from './scene-loop.ts';
import { type Aim, type IntroSceneProps, useStage } from './use-stage.tsx';
import { type DraftLine, draftOf, sentence } from './words.ts';

const AIMS: readonly Aim[] = [['aim', 'end']];

export function SuggestScene(props: IntroSceneProps): ReactNode {
  const { kind, input, form } = props;
  const { t, locale } = useTranslation();
  const loop = useMemo(() => introSceneLoop(t, locale, 'suggest', kind, input), [t, locale, kind, input]);
  const stage = useStage('suggest', loop, props, AIMS);
  const { phase, R, has, at, scrolled } = stage;
  const { pre, typed, word, rest } = sentence(t, kind);
  const { shown } = useTyping(loop, stage.still ? 'rest' : phase, typed, locale);
  const draft = draftOf(t, kind);
  const isInked = has('accepted');
  const shownLines = draft.filter((_, place) => has(`blob-${place + 1}`)).length;
  const cap = (
    <span className="ei-cap" data-on={has('ghost') || undefined}>
      {t('toolDialogs.autocomplete.tab')}
    </span>
  );

  const line = ({ kind: of, text }: DraftLine, place: number, { bullet }: { bullet?: 'tick' } = {}) => {
    const isLast = place === shownLines - 1;
    const Tag = of === 'head' ? 'h2' : of === 'item' ? 'li' : 'p';
    return (
      <Tag
        key={text}
        className="ei-draft"
        data-draft={place + 1}
        data-on={place < shownLines || undefined}
        data-inked={isInked || undefined}
        style={{ '--ei-ink-after': `${90 + 90 * place}ms` } as CSSProperties}
      >
        {of === 'item' && (bullet === 'tick' ? <TickMark /> : <i className="ei-dot" />)}
        <span className="ei-ghost">{text}</span>
        {isLast && (isInked ? <Caret on /> : cap)}
      </Tag>
    );
  };

  return (
    <Frame
      {...stage.frame}
      chrome={<Bar t={t} kind={kind} form={form} />}
      hud={<KeyCast phase={phase} R={R} t={t} />}
    >
      <IntroPage t={t} kind={kind} homeRef={at.home} pageRef={at.page} scrolled={scrolled}>
        <p ref={at.line} className="ei-sentence">
          {pre}
          {shown}
          <span ref={at.end} />
          {has('ghost') ? (
            <span className="ei-ghost" data-inked={isInked || undefined}>
              {word}
              {rest}
            </span>
          ) : (
            <Caret on={has('caret')} />
          )}
          {has('ghost') && shownLines === 0 && cap}
        </p>
        <div ref={at.blob} className="ei-drafts">
          {draft.map((each, place) => line(each, place, { bullet: kind === 'page' ? 'tick' : undefined }))}
        </div>
      </IntroPage>
    </Frame>
  );
}

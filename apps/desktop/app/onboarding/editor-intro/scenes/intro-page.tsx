// The page in which a scene plays: a document, a slide of a deck, or a page of a website.
import type { ReactNode, Ref } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import type { IntroKind } from '../features.ts';
import { DeckBox, SiteNav, SlideStrip } from './pieces.tsx';

export interface IntroPageProps {
  t: Translate;
  kind: IntroKind;
  /** Which slide of a deck is open. */
  slide?: number;
  homeRef: Ref<HTMLDivElement>;
  pageRef: Ref<HTMLDivElement>;
  /** So far has a finger scrolled it, in pixels. */
  scrolled: number;
  children: ReactNode;
}

export function IntroPage({
  t,
  kind,
  slide = 1,
  homeRef,
  pageRef,
  scrolled,
  children,
}: IntroPageProps): ReactNode {
  return (
    <div ref={pageRef} className="ei-page" data-kind={kind} style={{ transform: `translateY(${-scrolled}px)` }}>
      {kind === 'deck' && <SlideStrip active={slide} />}
      <div className="ei-paper">
        {kind === 'page' && <SiteNav t={t} />}
        <h1>{t('editorIntro.scene.lesson.title')}</h1>
        {children}
      </div>
      {kind === 'deck' && <DeckBox t={t} />}
      <div ref={homeRef} className="ei-home" />
    </div>
  );
}

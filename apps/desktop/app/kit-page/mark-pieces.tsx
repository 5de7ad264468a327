/*
 * Lays out the marks, avatars, type, fitted labels and page chips in named rows, with fixed
 * samples and no state. Most of it is plain markup in MarkPieces. Two samples are components of
 * their own because they need hooks: the streamed headline reads the language and loads its fonts,
 * and the page chip puts a ready-made DOM node into the tree. Both do that work in effects, so it
 * happens after the first render.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { AiMark, BrandStar } from '../core/kit/marks/ai-mark.tsx';
import { BrandWordmark } from '../core/kit/marks/wordmark.tsx';
import { UserAvatar } from '../core/kit/people/user-avatar.tsx';
import { _buildPageIdentifierChip } from '../core/kit/place/page-identifier-chip.ts';
import { FitLabel } from '../core/kit/type/fit-label.tsx';
import {
  displayFaceMode,
  STREAM_THEME_CSS,
  splitEmphasis,
  warmStreamFonts,
} from '../core/kit/type/stream-theme.ts';
import { useTranslation } from '../core/words/provider.tsx';
import { KitRow } from './kit-row.tsx';

/**
 * Latin, Chinese and Devanagari names, and an address with no space in it, so that an avatar is
 * seen with each sort of name. They serve as React keys too, so each may stand here only once.
 */
const PEOPLE = ['Ada Lindqvist', 'Ben Okafor', 'Chiara Rossi', '李小龙', 'नेहा शर्मा', 'guest@lumivex.test'];

export function MarkPieces(): ReactNode {
  // In the row of labels the same long word stands at 120, 80 and 56 px, so any difference between
  // the three comes from the width alone.
  return (
    <>
      <KitRow name="Vyr, at rest and working">
        <AiMark size={32} tone="brand" label="Vyr" />
        <AiMark size={32} tone="brand" state="working" label="Vyr is working" />
        <AiMark size={20} />
        <BrandStar size={20} />
        <BrandStar size={20} state="working" />
        <BrandWordmark />
      </KitRow>
      <KitRow name="People">
        {PEOPLE.map((name) => (
          <UserAvatar key={name} name={name} size={36} />
        ))}
        <UserAvatar name="Ada Lindqvist" size={24} />
      </KitRow>
      <KitRow name="Type">
        <div>
          <h3 style={{ fontSize: 'var(--ds-title)' }}>The spring fair</h3>
          <h4 style={{ fontSize: 'var(--ds-text-l)' }}>What we need</h4>
          <p>People write on paper: ink for what they read, a quieter ink for what explains it.</p>
          <p style={{ color: 'var(--ds-ink-2)' }}>A quieter ink, for a line below.</p>
          <p style={{ color: 'var(--ds-ink-3)', fontSize: 'var(--ds-text-s)' }}>
            The quietest, for times and sizes.
          </p>
        </div>
      </KitRow>
      <KitRow name="Headlines of work that streams in">
        <StreamHeadline text="A plan for the spring fair" />
      </KitRow>
      <KitRow name="Labels that fit their room">
        {[120, 80, 56].map((width) => (
          <span key={width} className="ds-button" data-look="outline" style={{ width }}>
            <FitLabel>Rechtschreibung</FitLabel>
          </span>
        ))}
      </KitRow>
      <KitRow name="Pages in dialogs">
        <PageChip name="Spring fair plan" />
        <PageChip name="Opening hours" />
      </KitRow>
    </>
  );
}

/**
 * The headline is split in two, and only the accent gets a span of its own. The display mode comes
 * from the locale, so a change of language sets it anew without a remount.
 */
function StreamHeadline({ text }: { text: string }): ReactNode {
  const { locale } = useTranslation();
  // Started once per mount and outside the render, so that a change of text or language doesn't
  // ask for the fonts again.
  useEffect(warmStreamFonts, []);
  const { lead, accent } = splitEmphasis(text);
  return (
    <div className="gss-root" data-display={displayFaceMode(locale)}>
      <style>{STREAM_THEME_CSS}</style>
      <p className="gss-head">
        {lead}
        <span className="gss-accent">{accent}</span>
      </p>
    </div>
  );
}

/**
 * The builder returns something for the DOM and not a React element, so it can't be rendered as a
 * child. An empty span holds its place, and the effect fills it.
 */
function PageChip({ name }: { name: string }): ReactNode {
  const place = useRef<HTMLSpanElement>(null);
  // Replacing, not appending, leaves exactly one chip when the name changes or the effect runs
  // twice. The optional chaining covers a span that isn't there.
  useEffect(() => place.current?.replaceChildren(_buildPageIdentifierChip(name)), [name]);
  // Must stay without children in JSX: React would go on managing nodes that the effect has taken
  // out.
  return <span ref={place} />;
}

// The terms that somebody is about to accept, folded away until they want to read them.
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';
import { drawnCopy } from '../../core/foreign/drawn-copy.ts';
import { fallbackMarkdownToHtml } from '../ambassador/fallback-markdown.ts';
import './form.css';

export interface TermsTextProps {
  /** What the fold says. */
  summary: string;
  markdown: string;
}

export function TermsText({ summary, markdown }: TermsTextProps): ReactNode {
  const place = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => place.current?.replaceChildren(...nodesOf(markdown)), [markdown]);
  return (
    <details className="pk-terms">
      <summary>{summary}</summary>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, also by keyboard. */}
      <div ref={place} dir="auto" tabIndex={0} role="region" aria-label={summary} />
    </details>
  );
}

/** Links open beside the form, which may be half filled. */
function nodesOf(markdown: string): Iterable<ChildNode> {
  const { content } = inertTemplate(`<div>${fallbackMarkdownToHtml(markdown)}</div>`);
  const copy = drawnCopy(content.firstElementChild!);
  for (const link of copy?.querySelectorAll('a[href]') ?? []) {
    link.setAttribute('target', '_blank');
    link.setAttribute('rel', 'noopener noreferrer');
  }
  return copy ? [...copy.childNodes] : [];
}

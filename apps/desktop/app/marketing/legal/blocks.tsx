// Draws the paragraphs and lists of the legal texts and tutorials.
import { Fragment, type ReactNode } from 'react';
import { sameSitePath } from '../../core/sign-in/same-site-path.ts';
import type { LegalBlock } from './parse-legal.ts';

/** Pages of this site, secure sites, and mail. */
export function isSafeHref(address: string): boolean {
  // `sameSitePath` gets an empty fallback, so any other answer means that it took the address for
  // a path of this site. Plain http is refused.
  return /^(?:https:\/\/|mailto:)/.test(address) || sameSitePath(address, '') !== '';
}

/**
 * Bold text can't hold an asterisk, so "**a*b**" stays as written. The `g` flag is required, as
 * `matchAll` throws without it.
 */
const MARK = /\*\*([^*]+)\*\*|\[([^\]]+)\]\(([^()\s]+)\)/g;

/** Bold runs and links; everything else stands as it is written. */
export function renderInline(text: string): ReactNode[] {
  const pieces: ReactNode[] = [];
  let end = 0;
  for (const { 0: mark, 1: bold, 2: label, 3: address = '', index } of text.matchAll(MARK)) {
    pieces.push(text.slice(end, index));
    pieces.push(bold ? <strong>{bold}</strong> : linkTo(address, label!));
    end = index + mark.length;
  }
  return [...pieces, text.slice(end)].map((piece, at) => <Fragment key={at}>{piece}</Fragment>);
}

export function BlockView({ block }: { block: LegalBlock }): ReactNode {
  if (block.kind === 'p') return <p>{renderInline(block.text)}</p>;
  return (
    <ul>
      {block.items.map((item, at) => (
        <li key={at}>{renderInline(item)}</li>
      ))}
    </ul>
  );
}

export function Blocks({ blocks }: { blocks: readonly LegalBlock[] }): ReactNode {
  return blocks.map((block, at) => <BlockView key={at} block={block} />);
}

/**
 * A refused address leaves its label as plain text, so the sentence still reads whole. The check
 * comes before the test for a leading slash, because "//a.test" begins with one too but names
 * another host.
 */
function linkTo(address: string, label: string): ReactNode {
  if (!isSafeHref(address)) return label;
  if (address.startsWith('/')) return <a href={address}>{label}</a>;
  return (
    <a href={address} target="_blank" rel="noopener noreferrer">
      {label}
    </a>
  );
}

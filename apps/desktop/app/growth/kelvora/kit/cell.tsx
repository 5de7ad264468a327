// A claim in a cell of a table: what it says, and more quietly what it is limited to.
import type { ReactNode } from 'react';
import { splitClaim } from '../words/split-text.ts';
import './rows.css';

export function Cell({ text }: { text: string }): ReactNode {
  // A long belief often ends with a list in brackets.
  const [, claim, list] = /^([^(]{12,}?)\s*(\([^()]+\)\.?)$/.exec(text.trim()) ?? [];
  const { head, tail } = claim ? { head: claim, tail: list } : splitClaim(text);
  return (
    <span className="kl-light-cell">
      {head}
      {tail && <small> {tail}</small>}
    </span>
  );
}

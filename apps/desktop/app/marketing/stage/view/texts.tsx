// How texts stand in the picture: in lines, and with their linked values underlined.
import { Fragment, type ReactNode } from 'react';

export interface LinesProps {
  text: string;
  render(line: string): ReactNode;
}

/** A line that begins with "• " is an item of a list. */
export function Lines({ text, render }: LinesProps): ReactNode {
  const [first = '', ...rest] = text.split('\n');
  return (
    <>
      {render(first)}
      {rest.map((line, index) =>
        line.startsWith('• ') ? (
          <span key={index} className="stg-item">
            {render(line.slice(2))}
          </span>
        ) : (
          <span key={index} className="stg-line">
            {render(line)}
          </span>
        ),
      )}
    </>
  );
}

export interface LinkedProps {
  text: string;
  links: readonly string[];
  linksOn: boolean;
}

/** The longest of the links that fits is underlined whole. */
export function Linked({ text, links, linksOn }: LinkedProps): ReactNode {
  const found = linksOn ? links.filter((link) => link && text.includes(link)) : [];
  if (found.length === 0) return text;
  const longestFirst = found.toSorted((one, other) => other.length - one.length);
  const parts = text.split(new RegExp(`(${longestFirst.map(RegExp.escape).join('|')})`));
  return parts.map((part, index) =>
    found.includes(part) ? (
      <span key={index} className="stg-link" data-at={`link:${part}`}>
        {part}
      </span>
    ) : (
      <Fragment key={index}>{part}</Fragment>
    ),
  );
}

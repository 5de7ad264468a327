// One line of a page's source, with its tags, attributes and values in colour.

import { memo, type ReactNode } from 'react';
import { escapeHtml } from '#shared/text/escape-html.ts';

const GREY = '#6A737D';
const SLATE = '#7C8FA0';
const RED = '#E06C75';
const ORANGE = '#D19A66';
const GREEN = '#98C379';

const VALUE = '&quot;[^&]*&quot;|&#39;[^&]*&#39;|[^\\s&]+?';
const ATTRIBUTE = `[\\w:-]+(?:=(?:${VALUE}))?`;
/** Comments, doctypes and tags that begin and end on the line, in escaped text. */
const TOKENS = new RegExp(
  `(&lt;!--.*?--&gt;|&lt;!doctype.*?&gt;)|(&lt;/?)([\\w-]+)((?:\\s+${ATTRIBUTE})*)(\\s*/?)(&gt;)`,
  'gi',
);
const ATTRIBUTES = new RegExp(`([\\w:-]+)(?:(=)(${VALUE}))?(?=\\s|$)`, 'g');

/** The line as markup. It holds none of the line's own. */
export function highlightHtmlLine(line: string): string {
  return escapeLine(line).replace(TOKENS, (_, aside, open, name, attributes, rest, close) => {
    if (aside) return coloured(GREY, aside);
    const inside = (attributes as string).replace(
      ATTRIBUTES,
      (_all, attribute, equals, value) =>
        coloured(ORANGE, attribute) + (equals ? coloured(SLATE, equals) + coloured(GREEN, value) : ''),
    );
    return coloured(SLATE, open) + coloured(RED, name) + inside + rest + coloured(SLATE, close);
  });
}

export interface HighlightLineProps {
  line: string;
  isSelected?: boolean;
  /** The line holds a match of the search. */
  isMatch?: boolean;
  /** The line holds the match that the search is at. */
  isActive?: boolean;
}

export const SOURCE_LINE_PX = 21;

export const HighlightLine = memo(function HighlightLine(props: HighlightLineProps): ReactNode {
  const { line, isSelected, isMatch, isActive } = props;
  return (
    <div
      className="sv-line"
      data-selected={isSelected || undefined}
      data-match={isActive ? 'active' : isMatch ? 'other' : undefined}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: the line's own markup is escaped.
      dangerouslySetInnerHTML={{ __html: line ? highlightHtmlLine(line) : '&nbsp;' }}
    />
  );
});

function escapeLine(line: string): string {
  return escapeHtml(line).replaceAll("'", '&#39;');
}

function coloured(colour: string, text: string): string {
  return `<span style="color:${colour}">${text}</span>`;
}

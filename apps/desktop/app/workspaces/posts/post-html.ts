// The text of a post as HTML: mentions, links, emphasis and line breaks. Whatever else its author wrote shows as text.
import { EVERYONE, type Mention } from '#shared/service/posts.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';

/** Stands around the number of a finished piece until the rest is done. */
const HELD = '\uE000';
/** What ends a sentence or a bracket, or closes an emphasis, is no part of the address. */
const LINK = /https?:\/\/[^\s<>"]*[^\s<>"'.,;:!?)\]}*]/g;

const CHIP = `font-weight: 650; border-radius: 6px; padding: 1px 5px; white-space: nowrap; display: inline-block;
  max-width: 100%; overflow: hidden; text-overflow: ellipsis; vertical-align: bottom`;
const STRONG = 'background: var(--ds-accent); color: var(--ds-on-accent)';
const SOFT = 'background: var(--ds-accent-soft); color: var(--ds-accent-strong)';

/** A mention of everybody, or of `viewerId`, stands out. */
export function renderBodyHtml(body: string, mentions: readonly Mention[], viewerId?: string | null): string {
  const pieces: string[] = [];
  const hold = (html: string): string => `${HELD}${pieces.push(html) - 1}${HELD}`;
  const linked = body.replaceAll(HELD, '').replace(LINK, (address) => hold(linkTo(escaped(address))));
  return (
    highlightMentions(escaped(linked), mentions, viewerId, hold)
      .replace(/\*\*([^*]+)\*\*/g, '<b style="color: var(--ds-ink); font-weight: 700">$1</b>')
      // "2 * 3 * 4" is a sum.
      .replace(/(?<![\d*])\*(?=\S)([^*\n]+)(?<=\S)\*(?![\d*])/g, '<i>$1</i>')
      .replace(/\r?\n/g, '<br>')
      .replace(new RegExp(`${HELD}(\\d+)${HELD}`, 'g'), (_, place) => pieces[Number(place)]!)
  );
}

/** The longest name first: “@Ben Okafor” is no “@Ben”. */
function highlightMentions(
  text: string,
  mentions: readonly Mention[],
  viewerId: string | null | undefined,
  hold: (html: string) => string,
): string {
  const isStrong = new Map<string, boolean>();
  for (const { id, label } of mentions) {
    if (typeof label !== 'string' || !label) continue;
    const token = `@${escaped(label)}`;
    isStrong.set(token, isStrong.get(token) || id === EVERYONE || id === viewerId);
  }
  const tokens = [...isStrong.keys()].sort((a, b) => b.length - a.length);
  return tokens.reduce((marked, token) => {
    if (!marked.includes(token)) return marked;
    const style = `${CHIP}; ${isStrong.get(token) ? STRONG : SOFT}`;
    return marked.replaceAll(token, hold(`<span class="lx-mention" style="${style}">${token}</span>`));
  }, text);
}

function linkTo(address: string): string {
  const style = 'color: var(--ds-accent); text-decoration: none; font-weight: 600';
  return `<a href="${address}" target="_blank" rel="noopener noreferrer nofollow" style="${style}">${address}</a>`;
}

function escaped(text: string): string {
  return escapeHtml(text).replaceAll("'", '&#39;');
}

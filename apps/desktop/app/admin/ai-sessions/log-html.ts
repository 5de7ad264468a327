// The log of a session as a page of its own. It reads the small dialect that `log-text` writes, and no other.
import { escapeHtml } from '#shared/text/escape-html.ts';
import { boxCollapsedByDefault } from './boxes.ts';
import { FENCE_END } from './log-text.ts';

export function renderLogMarkdownToHtml(md: string): string {
  const lines = md.split('\n');
  const html: string[] = [];
  // True between a pushed `<details>` and its end tag. Headings, rules and the end of the text
  // close the box, which keeps the tags in pairs; paragraphs, lists and code stay inside.
  let isInBox = false;
  const closeBox = (): void => {
    if (isInBox) html.push('</details>');
    isInBox = false;
  };
  for (let at = 0; at < lines.length; at++) {
    const line = lines[at]!;
    const heading = /^(#{1,3})\s/.exec(line)?.[1]?.length;
    // Tested before all else, and its lines are used up here, so that a "### OUTPUT" within a
    // block remains code.
    if (/^```\w*\s*$/.test(line)) {
      const from = at + 1;
      // Steps on before the first test: a bare opening fence fits `FENCE_END` itself and would end
      // the block at once. A block without an end runs to the last line.
      do at++;
      while (at < lines.length && !FENCE_END.test(lines[at]!));
      html.push(`<pre class="code"><code>${escapeHtml(lines.slice(from, at).join('\n'))}</code></pre>`);
    } else if (heading === 3) {
      closeBox();
      const title = line.slice(4);
      // "USER — none" has no body to unfold, so it becomes a plain line, and no box is left open
      // after it.
      isInBox = !/—\s*none$/.test(title);
      // "SYSTEM — 3 chars" begins closed, "USER — 3 chars" open.
      const open = boxCollapsedByDefault(title) ? '' : ' open';
      html.push(
        isInBox
          ? `<details class="box"${open}><summary>${inline(title)}</summary>`
          : `<div class="box empty">${inline(title)}</div>`,
      );
    } else if (heading) {
      closeBox();
      html.push(`<h${heading}>${inline(line.slice(heading + 1))}</h${heading}>`);
    } else if (/^---\s*$/.test(line)) {
      closeBox();
      html.push('<hr>');
    } else if (isItem(line)) {
      const items = [line];
      // Stops on the last item, as the loop itself moves on by one. Past the end of the text
      // `isItem` gets undefined, which its default turns into an empty line.
      while (isItem(lines[at + 1])) items.push(lines[++at]!);
      html.push(`<ul>${items.map((item) => `<li>${inline(item.slice(2))}</li>`).join('')}</ul>`);
    } else if (line.trim()) {
      html.push(`<p>${inline(line)}</p>`);
    }
  }
  closeBox();
  return html.join('\n');
}

const isItem = (line = ''): boolean => /^-\s/.test(line);
/**
 * Escaping comes first; the other way round it would also escape the tags that are added for code,
 * bold and italics.
 */
const inline = (text: string): string => inlineLogMd(escapeHtml(text));

/** Code anywhere, a bold name before a line, and a whole line in italics: an underscore in a path is none of these. */
function inlineLogMd(html: string): string {
  return html
    .replace(/`([^`]+)`/g, '<code>$1</code>')
    .replace(/^\*\*([^*]+)\*\*/, '<strong>$1</strong>')
    .replace(/^_(.+)_$/, '<em>$1</em>');
}

/** For a frame whose `sandbox` lets nothing run. `html` is what `renderLogMarkdownToHtml` answers, `scheme` that of the page. */
export function logIframeDoc(html: string, scheme = 'light dark'): string {
  // The `light-dark()` colours in `STYLE` follow this `color-scheme`; with the default, the
  // reader's own setting decides.
  return `<!doctype html><html lang="en" style="color-scheme: ${scheme}"><meta charset="utf-8"><title>Session log</title><style>${STYLE}</style><body>${html}</body></html>`;
}

const STYLE = `
body { margin: 0; padding: 16px; background: light-dark(#fff, #171a19); color: light-dark(#1d2321, #e6e9e7); font: 15px/1.5 system-ui, sans-serif; overflow-wrap: anywhere; }
h1 { margin: 0 0 12px; font-size: 20px; }
h2 { margin: 20px 0 8px; font-size: 15px; }
hr { margin: 20px 0; border: 0; border-top: 1px solid light-dark(#dcdfdb, #3a403d); }
ul { margin: 0; padding: 0; list-style: none; }
.box { margin: 8px 0; border: 1px solid light-dark(#dcdfdb, #3a403d); border-radius: 8px; }
.box > summary, .box.empty { padding: 8px 12px; font-size: 13px; font-weight: 600; letter-spacing: 0.04em; text-transform: uppercase; }
.box > summary { cursor: pointer; }
.box.empty { color: light-dark(#5c6561, #a4ada9); font-weight: 400; }
.box > summary code, .box.empty code { text-transform: none; letter-spacing: 0; }
.code { margin: 0; padding: 12px; overflow: auto; max-height: 70vh; background: light-dark(#f4f5f2, #101312); font-size: 13px; white-space: pre-wrap; }
code { font-family: ui-monospace, Menlo, Consolas, monospace; }`;

// The blocks of a chapter as the strict markup that books are written in.
import type { DocBlock, DocInline, DocList, DocPicture } from '../model/doc-model.ts';
import { xmlEscape } from '../xml-escape.ts';

export interface Chapter {
  html: string;
  /** Those that the table of contents names. */
  headings: { id: string; inlines: DocInline[] }[];
  hasMath: boolean;
}

export const BOOK_CSS = `body { line-height: 1.5; }
h1, h2, h3, h4, h5, h6 { line-height: 1.25; break-after: avoid; }
p.subtitle { color: #5f6368; font-size: 1.2em; }
pre { white-space: pre-wrap; background: #f5f5f5; padding: 0.6em; font-size: 0.85em; }
figure { margin: 1em 0; text-align: center; }
figcaption { color: #5f6368; font-size: 0.85em; }
img { max-width: 100%; }
table { border-collapse: collapse; width: 100%; }
th, td { border: 1px solid #bdc1c6; padding: 0.3em 0.5em; text-align: start; }
ul.check { list-style: none; padding-inline-start: 1em; }
`;

/** `paths` names the pictures in the book; others are left out. */
export function chapterHtml(blocks: readonly DocBlock[], paths: ReadonlyMap<string, string>): Chapter {
  const headings: Chapter['headings'] = [];
  const html = blocks.map(write).join('\n');
  return { html, headings, hasMath: html.includes('<math') };

  function write(block: DocBlock): string {
    switch (block.kind) {
      case 'heading': {
        const level = block.title ? 1 : block.level;
        const isNamed = level <= 2 && block.inlines.some((run) => 'text' in run && run.text.trim());
        const id = `h${headings.length + 1}`;
        if (isNamed) headings.push({ id, inlines: block.inlines });
        return `<h${level}${isNamed ? ` id="${id}"` : ''}>${runs(block.inlines)}</h${level}>`;
      }
      case 'para': {
        const align = block.align ? ` style="text-align:${block.align}"` : '';
        return `<p${block.subtitle ? ' class="subtitle"' : ''}${align}>${runs(block.inlines)}</p>`;
      }
      case 'quote':
        return `<blockquote><p>${runs(block.inlines)}</p></blockquote>`;
      case 'code':
        return `<pre><code>${xmlEscape(block.text)}</code></pre>`;
      case 'rule':
        return '<hr/>';
      case 'page':
        return '';
      case 'math':
        return `<p style="text-align:center">${block.math.mathml}</p>`;
      case 'picture': {
        const drawn = picture(block.picture);
        const caption = block.caption.length ? `<figcaption>${runs(block.caption)}</figcaption>` : '';
        return drawn || caption ? `<figure>${drawn}${caption}</figure>` : '';
      }
      case 'list':
        return list(block);
      case 'table': {
        const rows = block.rows.map(({ header, cells }) => {
          const tag = header ? 'th' : 'td';
          return `<tr>${cells.map((cell) => `<${tag}>${runs(cell)}</${tag}>`).join('')}</tr>`;
        });
        return rows.some((row) => row !== '<tr></tr>') ? `<table>${rows.join('')}</table>` : '';
      }
    }
  }

  function list({ ordered, check, start, format, items }: DocList): string {
    const tag = ordered ? 'ol' : 'ul';
    const written = items.map(
      ({ inlines, checked, children }) =>
        `<li>${check ? (checked ? '☑ ' : '☐ ') : ''}${runs(inlines)}${children.map(list).join('')}</li>`,
    );
    if (!written.length) return '';
    return `<${tag}${check ? ' class="check"' : ''}${ordered && start !== 1 ? ` start="${start}"` : ''}${format ? ` style="list-style-type:${format}"` : ''}>${written.join('')}</${tag}>`;
  }

  function picture({ src, alt, width }: DocPicture): string {
    const path = paths.get(src);
    return path ? `<img src="${path}" alt="${xmlEscape(alt)}"${width ? ` width="${width}"` : ''}/>` : '';
  }

  function runs(inlines: readonly DocInline[]): string {
    return inlines
      .map((run) => {
        if ('br' in run) return '<br/>';
        if ('img' in run) return picture(run.img);
        if ('math' in run) return run.math.mathml;
        const tags = MARKS.filter(([mark]) => run[mark]).map(([, tag]) => tag);
        const open = tags.map((tag) => `<${tag}>`).join('');
        const close = tags
          .reverse()
          .map((tag) => `</${tag}>`)
          .join('');
        const text = open + xmlEscape(run.text) + close;
        return run.href ? `<a href="${xmlEscape(run.href)}">${text}</a>` : text;
      })
      .join('');
  }
}

const MARKS = [
  ['b', 'strong'],
  ['i', 'em'],
  ['u', 'u'],
  ['s', 's'],
  ['sup', 'sup'],
  ['sub', 'sub'],
  ['code', 'code'],
] as const;

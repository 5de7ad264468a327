// The blocks of a chapter as the strict markup that books are written in.
import { MATH_CSS, MATH_FACES } from '../../math/equation-css.ts';
import type { MathMLNode } from '../../math/mathml-tree.ts';
import { beginsRtl } from '../../text/begins-rtl.ts';
import {
  type DocBlock,
  type DocEquation,
  type DocInline,
  type DocList,
  type DocPicture,
  plainOf,
} from '../model/doc-model.ts';
import { plainMathML, writtenMathML } from '../written-mathml.ts';
import { xmlEscape } from '../xml-escape.ts';

/**
 * One chapter as `chapterHtml` returns it. Each id in `headings` also stands in `html`, in the
 * same order, so that a table of contents can link to it.
 */
export interface Chapter {
  html: string;
  /** Those that the table of contents names. */
  headings: { id: string; inlines: DocInline[] }[];
  hasMath: boolean;
}

/**
 * An item with a `dir` of its own has its marker on the other side, where the list's padding
 * leaves no room. The margin on `li[dir]` makes that room.
 */
export const BOOK_CSS = `body { line-height: 1.5; }
h1, h2, h3, h4, h5, h6 { line-height: 1.25; break-after: avoid; }
p.subtitle { color: #5f6368; font-size: 1.2em; }
pre { white-space: pre-wrap; background: #f5f5f5; padding: 0.6em; font-size: 0.85em; }
figure { margin: 1em 0; text-align: center; }
figcaption { color: #5f6368; font-size: 0.85em; }
img { max-width: 100%; max-height: 95vh; object-fit: contain; }
table { border-collapse: collapse; width: 100%; }
th, td { border: 1px solid #bdc1c6; padding: 0.3em 0.5em; text-align: start; }
ul.check { list-style: none; padding-inline-start: 1em; }
li[dir] { margin-inline-start: 1.5em; }
math { font-family: ${MATH_FACES}; }
${MATH_CSS}`;

/** `paths` names the pictures in the book; others are left out. */
export function chapterHtml(
  blocks: readonly DocBlock[],
  paths: ReadonlyMap<string, string>,
  isRightToLeft = false,
): Chapter {
  // Filled by `write` as a side effect, so the blocks have to be written in order and before the
  // result is put together.
  const headings: Chapter['headings'] = [];
  const html = blocks.map(write).join('\n');
  // Read off the finished markup, so equations inside lists, cells and captions count as well.
  return { html, headings, hasMath: html.includes('<math') };

  /** For a line that is read otherwise than what it stands in. */
  function dir(inlines: readonly DocInline[], isInTurned = false): string {
    // `isInTurned` says that the surroundings already run from right to left. Hebrew words in a
    // plain chapter give rtl, English words inside such a part give ltr, and a line that agrees
    // with its surroundings gives nothing. A chapter that is right-to-left as a whole gets no
    // marks here.
    if (isRightToLeft || beginsRtl(plainOf(inlines), isInTurned) === isInTurned) return '';
    return ` dir="${isInTurned ? 'ltr' : 'rtl'}"`;
  }

  function write(block: DocBlock): string {
    switch (block.kind) {
      case 'heading': {
        const level = block.title ? 1 : block.level;
        // A heading without words, such as one that holds just a picture, would be an empty entry
        // in the contents. It is still written, but without an id.
        const isNamed = level <= 2 && block.inlines.some((run) => 'text' in run && run.text.trim());
        // Counts the named headings alone: after h1, a heading of level 3 takes no number, and the
        // next named one is h2.
        const id = `h${headings.length + 1}`;
        if (isNamed) headings.push({ id, inlines: block.inlines });
        return `<h${level}${isNamed ? ` id="${id}"` : ''}${dir(block.inlines)}>${runs(block.inlines)}</h${level}>`;
      }
      case 'para': {
        const align = block.align ? ` style="text-align:${block.align}"` : '';
        return `<p${block.subtitle ? ' class="subtitle"' : ''}${align}${dir(block.inlines)}>${runs(block.inlines)}</p>`;
      }
      case 'quote':
        return `<blockquote${dir(block.inlines)}><p>${runs(block.inlines)}</p></blockquote>`;
      case 'code':
        return `<pre><code>${xmlEscape(block.text)}</code></pre>`;
      case 'rule':
        return '<hr/>';
      case 'page':
        return '';
      case 'math':
        return `<p style="text-align:center">${formula(block.math)}</p>`;
      case 'picture': {
        const drawn = picture(block.picture);
        const caption = block.caption.length
          ? `<figcaption${dir(block.caption)}>${runs(block.caption)}</figcaption>`
          : '';
        // A picture that isn't in the book leaves its caption standing; without either there is no
        // figure.
        return drawn || caption ? `<figure>${drawn}${caption}</figure>` : '';
      }
      case 'list':
        return list(block);
      case 'table': {
        const rows = block.rows.map(({ header, cells }) => {
          const tag = header ? 'th' : 'td';
          // In a right-to-left table the cells follow the table and get no direction of their own.
          return `<tr>${cells.map((cell) => `<${tag}${block.rtl ? '' : dir(cell)}>${runs(cell)}</${tag}>`).join('')}</tr>`;
        });
        return rows.some((row) => row !== '<tr></tr>')
          ? `<table${block.rtl ? ' dir="rtl"' : ''}>${rows.join('')}</table>`
          : '';
      }
    }
  }

  function list({ ordered, check, start, format, items }: DocList, isInTurned = false): string {
    const tag = ordered ? 'ol' : 'ul';
    const own = dir(items[0]?.inlines ?? [], isInTurned);
    // Its items are compared with the list, not with what the list stands in. If the first item is
    // Hebrew, the list gets rtl and `isTurned` is true: that item then needs no mark, an English
    // one gets ltr, and an inner list that begins in English turns back to false.
    const isTurned = isInTurned !== (own !== '');
    const written = items.map(
      ({ inlines, checked, children }) =>
        `<li${dir(inlines, isTurned)}>${check ? (checked ? '☑ ' : '☐ ') : ''}${runs(inlines)}${children.map((inner) => list(inner, isTurned)).join('')}</li>`,
    );
    if (!written.length) return '';
    // The direction comes from the first item and stands on the list itself, so the markers move
    // to that side too.
    return `<${tag}${own}${check ? ' class="check"' : ''}${ordered && start !== 1 ? ` start="${start}"` : ''}${format ? ` style="list-style-type:${format}"` : ''}>${written.join('')}</${tag}>`;
  }

  function picture({ src, alt, width }: DocPicture): string {
    const path = paths.get(src);
    return path ? `<img src="${path}" alt="${xmlEscape(alt)}"${width ? ` width="${width}"` : ''}/>` : '';
  }

  function runs(inlines: readonly DocInline[]): string {
    return inlines
      .map((run) => {
        // Breaks, pictures and formulas have no text or marks, so they are dealt with before
        // either is read.
        if ('br' in run) return '<br/>';
        if ('img' in run) return picture(run.img);
        if ('math' in run) return formula(run.math);
        const tags = MARKS.filter(([mark]) => run[mark]).map(([, tag]) => tag);
        const open = tags.map((tag) => `<${tag}>`).join('');
        // `reverse` changes `tags` itself, so `open` has to be built first. Bold and italic open
        // as strong, em and close as em, strong.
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

function formula({ mathml }: DocEquation): string {
  const math = plainMathML(mathml);
  // What `plainMathML` gives no tree for goes into the book as it came, without the change that
  // `strict` makes.
  return math ? writtenMathML(strict(math)) : mathml;
}

/** Browsers let a row say how large it is written, books only an element of its own. */
function strict({ tag, attrs, kids, text }: MathMLNode): MathMLNode {
  // Just rows with one of these two attributes are renamed. The attributes stay, and the children
  // are gone through in the same way.
  const isStyle = tag === 'mrow' && ('displaystyle' in attrs || 'scriptlevel' in attrs);
  return { tag: isStyle ? 'mstyle' : tag, attrs, kids: kids.map(strict), text };
}

/**
 * The order decides the nesting: the first mark that applies is the outermost, and `code` lies
 * closest to the text.
 */
const MARKS = [
  ['b', 'strong'],
  ['i', 'em'],
  ['u', 'u'],
  ['s', 's'],
  ['sup', 'sup'],
  ['sub', 'sub'],
  ['code', 'code'],
] as const;

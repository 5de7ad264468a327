// Small changes of a kit's page that leave the rest of its text as it is: its name, its design's name, where its pictures
// are, and its language.
import { blankDocumentLang } from '#shared/page/format/blank-document.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';

/** Where a kit's pictures and styles lie, beside the page. */
export function kitAssetFolder(slug: string): string {
  return `media/kits/${slug.replace(/[^\w.-]/g, '').replace(/^\.+/, '')}`;
}

/** Points the kit's own pictures and styles at the folder where they are kept. */
export function rescopeKitAssets(html: string, folder: string): string {
  const prefix = `${folder.replace(/^\/+|\/+$/g, '')}/`;
  return html
    .replace(
      /(\burl\()\s*(["']?)(?:\.\/)?(?=media\/|shareddesign\.css)/gi,
      (_, open, quote) => open + quote + prefix,
    )
    .replace(
      /(\s(?:src|href|poster)\s*=\s*["'])(?:\.\/)?(?=media\/|shareddesign\.css)/gi,
      (_, open) => open + prefix,
    );
}

/** Names the page and its first heading. */
export function nameKitDeck(html: string, title: string): string {
  const name = title.trim().slice(0, 200);
  if (!name) return html;
  return titledPage(html, name).replace(
    /(<h1\b[^>]*>)[^<]*(<\/h1>)/i,
    (_, open, close) => open + escapeHtml(name) + close,
  );
}

/** Leaves the headings as they are. */
export function titledPage(html: string, title: string): string {
  const element = `<title>${escapeHtml(title)}</title>`;
  if (/<title>[^<]*<\/title>/i.test(html)) return html.replace(/<title>[^<]*<\/title>/i, () => element);
  return html.replace(/<\/head>/i, (end) => element + end);
}

/** Says on the document which design it wears, unless it does already. */
export function markDocDesign(html: string, slug: string): string {
  const name = slug.replace(/[^A-Za-z0-9._-]/g, '');
  if (!name) return html;
  return html.replace(/<article\b[^>]*\sdata-lx-doc(?![A-Za-z0-9_])[^>]*>/i, (tag) =>
    /\sdata-lx-doc-design(?=[\s=>])/i.test(tag) ? tag : `${tag.slice(0, -1)} data-lx-doc-design="${name}">`,
  );
}

/** A document without a mode runs on without pages. */
export function startPageless(html: string): string {
  return html.replace(/<article\b[^>]*>/i, (tag) => tag.replace(/\sdata-lx-doc-mode(?:="[^"]*")?/i, ''));
}

/** Gives the caret a line to stand on in places that are still empty. */
export function withCaretLines(html: string): string {
  return html.replace(/(<(h[1-6]|p|li)\b[^>]*\sdata-lx-slot\b[^>]*>)(?=<\/\2>)/gi, '$1<br>');
}

export function inLanguage(html: string, language: string | undefined): string {
  const { lang, dir } = blankDocumentLang(language);
  return withRoot(html, dir ? `lang="${escapeHtml(lang)}" dir="${dir}"` : `lang="${escapeHtml(lang)}"`);
}

/** The page speaks on as the one did whose place it takes. */
export function inLanguageOf(html: string, before: string): string {
  const root = /<html\b[^>]*>/i.exec(before)?.[0] ?? '';
  const kept = ['lang', 'dir'].flatMap((name) => {
    const value = new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)'|([^\\s>]+))`, 'i').exec(root);
    return value ? [`${name}="${escapeHtml(value[1] ?? value[2] ?? value[3])}"`] : [];
  });
  return kept.length > 0 ? withRoot(html, kept.join(' ')) : html;
}

export function isRightToLeft(html: string): boolean {
  return /<html\b[^>]*\sdir\s*=\s*["']?rtl/i.test(html);
}

function withRoot(html: string, attributes: string): string {
  return html.replace(/<html\b[^>]*>/i, () => `<html ${attributes}>`);
}

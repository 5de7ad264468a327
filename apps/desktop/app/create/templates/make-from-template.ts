// The new page that a template becomes, and the name that its file gets unless the person chooses one.
import { blankDocumentLang, onUsualPaper } from '#shared/page/format/blank-document.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { applyDeckName } from '../../generation/blank-create/blank-pages.ts';

const MOST_LETTERS = 120;
const log = createLogger('template-gallery');

/** Empty when nothing of the name can stand in a file's. */
export function fileNameFromTemplateName(name: string): string {
  const plain = oneLine(name.normalize('NFC').replace(/[/\\:*?"<>|#%\u0000-\u001f\u007f]+/g, ' ')).replace(
    /^[.\u200e\u200f]+/,
    '',
  );
  return [...plain].slice(0, MOST_LETTERS).join('').trim();
}

/** The template's page under its new name; null when it can't be had. */
export async function templatePage(slug: string, name: string, locale: string): Promise<string | null> {
  try {
    const query = new URLSearchParams({ locale });
    const address = `${apiBase()}/templates/${encodeURIComponent(slug)}/files?${query}`;
    const answer = await fetch(address, { credentials: 'include', headers: credentialHeaders() });
    if (!answer.ok) throw new Error(`status ${answer.status}`);
    const files: unknown = await answer.json();
    const page = Array.isArray(files) ? files.find((file) => file?.name === 'index.html') : null;
    if (typeof page?.content !== 'string' || !page.content) throw new Error('no page');
    const named = applyDeckName(page.content, name, { cover: false });
    return onUsualPaper(withLanguage(named, locale), locale);
  } catch (error) {
    log.error('[template-gallery] could not fetch', slug.slice(0, 40), String(error).slice(0, 120));
    return null;
  }
}

/** Figures and days are written and read there as on an empty page. Its own words may be English, and keep their direction. */
function withLanguage(html: string, locale: string): string {
  const lang = `lang="${escapeHtml(blankDocumentLang(locale).lang)}"`;
  return html.replace(ROOT, (tag) =>
    LANGUAGE.test(tag) ? tag.replace(LANGUAGE, ` ${lang}`) : `${tag.slice(0, -1)} ${lang}>`,
  );
}

const ROOT = /<html\b[^>]*>/i;
const LANGUAGE = /\slang\s*=\s*(?:"[^"]*"|'[^']*'|[^\s>]+)/i;

// What a document is called in a mail about it.

export function documentTitle(html: string, fileName: string): string {
  const title = /<title[^>]*>([^<]{1,200})<\/title>/i.exec(html)?.[1]?.replaceAll('&amp;', '&').trim();
  return title || fileName.replace(/\.html?$/i, '');
}

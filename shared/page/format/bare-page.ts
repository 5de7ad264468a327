// New pages begin alike for everybody, byte for byte. One that is still as it began, or has got nothing but words, shows no file and runs
// nothing but the program's own scripts: whoever has made it has brought nothing in.

/** Lists what may be in it. */
export function isBarePage(html: string): boolean {
  if (html.length > LONGEST) return false;
  let at = 0;
  while (at < html.length) {
    PIECE.lastIndex = at;
    const piece = PIECE.exec(html)?.[0];
    if (!piece || NAMES_FILES.test(piece)) return false;
    at += piece.length;
  }
  return true;
}

/** Signs that are written as numbers could spell any of it. */
const NAMES_FILES = /url\(|image-set|@import|\\|&(?!(?:amp|quot|lt|gt|nbsp);)/i;
const LONGEST = 20_000;

const ELEMENT = '!doctype|html|head|body|title|meta|article|section|div|h[1-3]|p|br|ul|ol|li|table|tbody|tr|td';
const ATTRIBUTE = [
  'html|lang|dir|charset|name|content|style|data-slide-role',
  'data-lumivex-(?:presentation|slide|canvas|box)',
  'data-lx-(?:visual|doc|doc-look|page-size|doc-cover|doc-tab|doc-tab-title|placeholder|slot)',
  'data-lx-(?:sheet|sheet-tab|sheet-tab-title|grid)',
].join('|');
const OWN = String.raw`"/static/[\w-]+(?:/[\w-]+)*`;
const PIECE = new RegExp(
  [
    '[^<]+',
    String.raw`</?(?:${ELEMENT})(?:\s+(?:${ATTRIBUTE})(?:="[^"<>]*")?)*\s*>`,
    String.raw`<link rel="stylesheet" href=${OWN}\.css">`,
    String.raw`<script defer src=${OWN}\.js"></script>`,
    '<style>[^<]*</style>',
  ].join('|'),
  'iy',
);

// The six formats that the shell writes by itself: from a page to a finished file. Each loads with its first use.
import type { DocModel, FetchedPictures } from '#shared/exports/model/doc-model.ts';

export interface PageToWrite {
  html: string;
  /** The page's drive path; its pictures are looked for beside it. */
  filePath: string;
  /** For a page that doesn't say its own. */
  title?: string;
}

export interface WrittenFile {
  bytes: Uint8Array<ArrayBuffer>;
  /** How many pictures of the page the file goes without. */
  lostPictures: number;
}

export async function writeOdtFile(page: PageToWrite): Promise<WrittenFile> {
  const { docToOdt } = await import('#shared/exports/odt/write-odt.ts');
  return fromModel(page, docToOdt);
}

export async function writeRtfFile(page: PageToWrite): Promise<WrittenFile> {
  const { docToRtf } = await import('#shared/exports/rtf/write-rtf.ts');
  return fromModel(page, docToRtf);
}

export async function writeEpubFile(page: PageToWrite): Promise<WrittenFile> {
  const { docToEpub } = await import('#shared/exports/epub/write-epub.ts');
  return fromModel(page, docToEpub);
}

export async function writeMarkdownFile({ html }: PageToWrite): Promise<WrittenFile> {
  const { docToMarkdown } = await import('./markdown.ts');
  return { bytes: new TextEncoder().encode(docToMarkdown(html)), lostPictures: 0 };
}

export async function writeTextFile({ html }: PageToWrite): Promise<WrittenFile> {
  const { docToPlainText } = await import('./plain-text.ts');
  return { bytes: new TextEncoder().encode(docToPlainText(html)), lostPictures: 0 };
}

export async function writeWebPageFile({ html }: PageToWrite): Promise<WrittenFile> {
  const { docToWebPage } = await import('./web-page.ts');
  return { bytes: new TextEncoder().encode(docToWebPage(html)), lostPictures: 0 };
}

async function fromModel(
  { html, filePath, title }: PageToWrite,
  write: (model: DocModel, pictures: FetchedPictures) => Uint8Array,
): Promise<WrittenFile> {
  const [{ docModel }, { docPictureFetcher }, { picturesOf }] = await Promise.all([
    import('../reading/read-model.ts'),
    import('../reading/picture-fetcher.ts'),
    import('#shared/exports/model/doc-model.ts'),
  ]);
  const model = docModel(html, title);
  const fetchPicture = docPictureFetcher(filePath);
  const addresses = [...new Set(picturesOf(model).map(({ src }) => src))];
  const found = await Promise.all(addresses.map(async (src) => [src, await fetchPicture(src)] as const));
  const pictures = new Map(found.flatMap(([src, picture]) => (picture ? [[src, picture] as const] : [])));
  return { bytes: new Uint8Array(write(model, pictures)), lostPictures: addresses.length - pictures.size };
}

// The six formats that the shell writes by itself: from a page to a finished file. Each loads with its first use.
import type { DocModel, FetchedPictures } from '#shared/exports/model/doc-model.ts';
import { withEquations } from '../../page-copy/with-equations.ts';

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
  /** The same for its sounds and films, where the format has them. */
  lostMedia?: number;
  /** How many of its forms send nothing from there. */
  unsentForms?: number;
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

export async function writeMarkdownFile({ html, filePath }: PageToWrite): Promise<WrittenFile> {
  const [{ docToMarkdown }, { withPictures }] = await Promise.all([
    import('./markdown.ts'),
    import('./markdown-pictures.ts'),
  ]);
  const page = await withObjectPictures(await withEquations(html), filePath);
  const { markdown, lostPictures } = await withPictures(docToMarkdown(page), page, filePath);
  return { bytes: new TextEncoder().encode(markdown), lostPictures };
}

export async function writeTextFile({ html }: PageToWrite): Promise<WrittenFile> {
  if (html.includes('data-lxm-root')) {
    const { explainerTranscript } = await import('../../motion/insert/transcript.ts');
    const transcript = explainerTranscript(html);
    if (transcript) return { bytes: new TextEncoder().encode(transcript.text), lostPictures: 0 };
  }
  const { docToPlainText } = await import('./plain-text.ts');
  return { bytes: new TextEncoder().encode(docToPlainText(await withEquations(html))), lostPictures: 0 };
}

export async function writeWebPageFile({ html, filePath }: PageToWrite): Promise<WrittenFile> {
  const [{ docToWebPage }, { inlinePageFiles }, { countSendingForms }] = await Promise.all([
    import('./web-page.ts'),
    import('./inline-page-files.ts'),
    import('./unsent-forms.ts'),
  ]);
  const page = await inlinePageFiles(docToWebPage(await withEquations(html)), filePath);
  return {
    bytes: new TextEncoder().encode(page.html),
    lostPictures: page.lostPictures,
    lostMedia: page.lostMedia,
    unsentForms: countSendingForms(html),
  };
}

async function fromModel(
  { html, filePath, title }: PageToWrite,
  write: (model: DocModel, pictures: FetchedPictures) => Uint8Array,
): Promise<WrittenFile> {
  const [{ docModel }, { docPictureFetcher }, { toPng }, { picturesOf }] = await Promise.all([
    import('../reading/read-model.ts'),
    import('../reading/picture-fetcher.ts'),
    import('../reading/to-png.ts'),
    import('#shared/exports/model/doc-model.ts'),
  ]);
  const model = docModel(await withObjectPictures(await withEquations(html), filePath), title);
  const fetchPicture = docPictureFetcher(filePath);
  const addresses = [...new Set(picturesOf(model).map(({ src }) => src))];
  const found = await Promise.all(
    addresses.map(async (src) => {
      const picture = await fetchPicture(src);
      return [src, picture && (await toPng(picture))] as const;
    }),
  );
  const pictures = new Map(found.flatMap(([src, picture]) => (picture ? [[src, picture] as const] : [])));
  return {
    bytes: write(model, pictures) as Uint8Array<ArrayBuffer>,
    lostPictures: addresses.length - pictures.size,
  };
}

async function withObjectPictures(html: string, filePath: string): Promise<string> {
  const pictures = await import('../reading/object-pictures.ts');
  return pictures.withObjectPictures(html, filePath);
}

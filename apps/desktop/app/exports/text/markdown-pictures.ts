// The pictures of a Markdown file, inside it. They stand at its end, so that the text can still be read.
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { docPictureFetcher } from '../reading/picture-fetcher.ts';
import { toPng } from '../reading/to-png.ts';

export interface MarkdownWithPictures {
  markdown: string;
  lostPictures: number;
}

/** `html` is the page that the text was made of. Pictures of the web keep their address. */
export async function withPictures(
  markdown: string,
  html: string,
  filePath: string,
): Promise<MarkdownWithPictures> {
  const fetchPicture = docPictureFetcher(filePath);
  const named = readParsedHtml(html, (doc) =>
    [...doc.querySelectorAll('img[src]')].map((img) => img.getAttribute('src')!),
  );
  const own = [...new Set(named)].filter((src) => !/^https?:/i.test(src) && markdown.includes(`](${src})`));
  const fetched = await Promise.all(own.map(fetchPicture));
  const pictures = await Promise.all(fetched.map((picture) => picture && toPng(picture)));

  let text = markdown;
  const files: string[] = [];
  for (const [at, picture] of pictures.entries()) {
    if (!picture) continue;
    const name = `picture-${files.length + 1}`;
    text = text.replaceAll(`](${own[at]})`, `][${name}]`);
    files.push(`[${name}]: <data:${picture.type};base64,${picture.bytes.toBase64()}>`);
  }
  return {
    markdown: files.length ? `${text}\n${files.join('\n')}\n` : text,
    lostPictures: own.length - files.length,
  };
}

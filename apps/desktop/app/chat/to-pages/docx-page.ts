// A Word file as a document page, with its pictures in it.
import { readDocx } from './read-docx.ts';

/** Fails when nothing stands in it, and as the reader of Word files does. */
export async function docxToDocHtml(file: Blob, title: string): Promise<string> {
  const html = await readDocx(new Uint8Array(await file.arrayBuffer()), title);
  const body = html.slice(html.indexOf('<body>'));
  if (!/<img\b/i.test(body) && !body.replace(/<[^>]*>/g, '').trim()) throw new Error('empty document');
  return html;
}

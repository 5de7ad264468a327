// Formulas of which a text holds only the source. What comes into an open page as words stays words in its file: so what a model has
// written is drawn before.
import type { ElementEdit } from '../editor/frame/pending-paint.ts';

/** The markup with its formulas drawn. */
export async function withEquations(html: string): Promise<string> {
  if (!/data-lx-equation|\\[([]/.test(html)) return html;
  const { fillEquations } = await import('#shared/math/fill-equations.ts');
  return fillEquations(html).html;
}

/** The same for a model's reply, which lands in any case. */
export function drawnReply(html: string): Promise<string> {
  return withEquations(html).catch(() => html);
}

export function drawnEdits(edits: readonly ElementEdit[]): Promise<ElementEdit[]> {
  return Promise.all(edits.map(async (edit) => ({ ...edit, newHtml: await drawnReply(edit.newHtml) })));
}

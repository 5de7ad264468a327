import type { Call } from './area.ts';
import { refusal } from './refusal.ts';
import { TooLong } from './whole-text.ts';

/** What it answers is about somebody's money or papers: no browser keeps it. */
export function unkept<Asked extends Call, Answer>(
  answer: (call: Asked) => Answer,
): (call: Asked) => Answer | Promise<Response> {
  return async (call): Promise<Response> => {
    const said = await wholeAnswer(() => answer(call));
    if (said instanceof Response) return said;
    const headers = { 'Cache-Control': 'no-store' };
    return said === undefined ? new Response(null, { status: 204, headers }) : Response.json(said, { headers });
  };
}

/** Nothing is kept of what was too long. */
async function wholeAnswer<Answer>(answer: () => Answer): Promise<Awaited<Answer> | Response> {
  try {
    return await answer();
  } catch (failure) {
    if (failure instanceof TooLong) return refusal(400, failure.message);
    throw failure;
  }
}

import { LocalHttpError } from '../../desktop/main/local-api/answers.ts';
import { jsonOf } from '../../desktop/main/local-api/body-json.ts';

/** What the body of a request says; null when it isn't readable. One that would hold up everybody else is refused unread. */
export async function jsonIn(request: Request): Promise<unknown> {
  try {
    return jsonOf(new Uint8Array(await request.arrayBuffer()));
  } catch (error) {
    if (error instanceof LocalHttpError) throw error;
    return null;
  }
}

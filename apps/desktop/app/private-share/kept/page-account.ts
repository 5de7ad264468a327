// Under which id a person's memory is kept on a phone. The phone never learns the person's own id from it.
import { sha256 } from './names.ts';

export function keptPageAccount(userId: string): string {
  return sha256(`lx-kept-page\n${userId}`).slice(0, 32);
}

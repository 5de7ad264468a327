// What is kept of a secret by which somebody comes in, or told of a number instead of it.
import { createHash } from 'node:crypto';

export function digestOf(secret: string): string {
  return createHash('sha256').update(secret).digest('hex');
}

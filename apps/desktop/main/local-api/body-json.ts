// Reads the JSON in a request's body. A text with millions of small values takes a hundred times its size in memory, and nothing
// else runs while it is read: such a body is refused before.
import { LocalHttpError } from './answers.ts';

/** A page is one value, however long it is. */
const MOST_VALUES = 1_000_000;
const [QUOTE, BACKSLASH] = [0x22, 0x5c];
const BEFORE_VALUES = new Uint8Array(256);
for (const mark of ',:[{') BEFORE_VALUES[mark.charCodeAt(0)] = 1;

/** Routes may read a body more than once. */
const known = new WeakSet<Uint8Array>();

/** Fails when it can't be read, and with a refusal when it holds more values than anybody has to say. */
export function jsonOf(body: Uint8Array): unknown {
  if (!known.has(body) && isCrowded(body))
    throw new LocalHttpError(413, 'This is too large to take in one piece');
  known.add(body);
  return JSON.parse(new TextDecoder().decode(body));
}

function isCrowded(json: Uint8Array): boolean {
  if (json.length <= MOST_VALUES) return false;
  let values = 0;
  let isInText = false;
  for (let at = 0; at < json.length; at++) {
    const byte = json[at]!;
    if (byte === QUOTE) isInText = !isInText;
    else if (!isInText) values += BEFORE_VALUES[byte]!;
    else if (byte === BACKSLASH) at++;
    if (values > MOST_VALUES) return true;
  }
  return false;
}

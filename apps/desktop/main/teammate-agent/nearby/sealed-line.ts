// One question over a connection between two devices of one person. Whoever can't prove that they are one of them hears
// nothing; and nobody else can read, change or repeat what is said.
import { randomBytes } from 'node:crypto';
import type { Socket } from 'node:net';
import { naclSecretbox, SECRETBOX_NONCE_BYTES } from '#shared/crypto/secretbox.ts';
import { isProof, type Pair, proof } from './pair-secrets.ts';

const MOST_LINE = 256 * 1024;

export interface Asked {
  by: Pair;
  question: unknown;
  /** What is answered first; bytes may follow. */
  answer(value: unknown): void;
}

/** Null for everybody else, who is cut off. */
export async function hearQuestion(
  socket: Socket,
  publicKey: string,
  pairs: () => readonly Pair[],
): Promise<Asked | null> {
  // New for each connection and part of every proof and key below, so a recorded question fits no
  // later connection.
  const challenge = randomBytes(32).toString('base64');
  socket.write(`${challenge}\n`);
  const { nonce, tag, sealed } = Object(JSON.parse(await readLine(socket)));
  if (typeof nonce !== 'string' || typeof sealed !== 'string') return null;
  const said = [challenge, nonce, sealed] as const;
  // The message doesn't say who asks, so each pair is tried. The tag covers the sealed text and is
  // checked before anything is opened.
  const by = pairs().find((pair) => isProof(tag, proof(pair, 'ask', pair.publicKey, ...said)));
  if (!by) return null;
  const key = proof(by, 'key', by.publicKey, challenge, nonce);
  const question = unseal(sealed, key);
  if (question === undefined) return null;
  // Each direction has its own key, made with the public key of the one who speaks. A question
  // sent back to its asker therefore doesn't open as an answer.
  const ownKey = proof(by, 'key', publicKey, challenge, nonce);
  return { by, question, answer: (value) => void socket.write(`${seal(value, ownKey)}\n`) };
}

/** The first answer; the socket then holds the bytes that follow it. */
export async function askOver(
  socket: Socket,
  publicKey: string,
  to: Pair,
  question: unknown,
): Promise<unknown> {
  const challenge = await readLine(socket);
  const nonce = randomBytes(16).toString('base64');
  const sealed = seal(question, proof(to, 'key', publicKey, challenge, nonce));
  // Made after sealing, because it has to cover the sealed text that the other side checks first.
  const tag = proof(to, 'ask', publicKey, challenge, nonce, sealed).toString('base64');
  socket.write(`${JSON.stringify({ nonce, tag, sealed })}\n`);
  // This key depends on the nonce chosen above, so an answer from an earlier connection doesn't
  // open.
  const answer = unseal(await readLine(socket), proof(to, 'key', to.publicKey, challenge, nonce));
  if (answer === undefined) throw new Error('[nearby] somebody else has answered');
  return answer;
}

function seal(value: unknown, key: Uint8Array): string {
  const nonce = randomBytes(SECRETBOX_NONCE_BYTES);
  const plain = new TextEncoder().encode(JSON.stringify(value));
  return Buffer.concat([nonce, naclSecretbox.seal(plain, nonce, key)]).toString('base64');
}

/**
 * Undefined means that it wasn't sealed with this key or is too short. JSON.parse never gives
 * undefined, so a sealed null remains a proper value.
 */
function unseal(sealed: string, key: Uint8Array): unknown {
  const bytes = Buffer.from(sealed, 'base64');
  const nonce = bytes.subarray(0, SECRETBOX_NONCE_BYTES);
  if (nonce.length < SECRETBOX_NONCE_BYTES) return undefined;
  const plain = naclSecretbox.open(bytes.subarray(SECRETBOX_NONCE_BYTES), nonce, key);
  return plain ? JSON.parse(new TextDecoder().decode(plain)) : undefined;
}

/** What comes behind it goes back to the socket. */
function readLine(socket: Socket): Promise<string> {
  return new Promise((resolve, reject) => {
    let held = Buffer.alloc(0);
    const settle = (act: () => void): void => {
      // The listeners go before `act` runs, so bytes put back by giveLine aren't taken by this
      // reader again.
      socket.off('readable', take).off('close', lost).off('error', lost);
      act();
    };
    const lost = (): void => settle(() => reject(new Error('[nearby] the line is gone')));
    const take = (): void => {
      for (let piece = socket.read(); piece; piece = socket.read()) {
        held = Buffer.concat([held, piece]);
        const end = held.indexOf(10);
        if (end < 0 && held.length <= MOST_LINE) continue;
        // The limit is for the line without its newline: 262,144 bytes still pass, one more ends
        // the wait as a lost line.
        if (end < 0 || end > MOST_LINE) lost();
        else settle(() => giveLine(end));
        return;
      }
    };
    const giveLine = (end: number): void => {
      const rest = held.subarray(end + 1);
      // With "abc", a newline and "XY" held, `end` is 3: "abc" is the line, and "XY" goes back for
      // whoever reads next.
      if (rest.length > 0) socket.unshift(rest);
      resolve(held.subarray(0, end).toString());
    };
    socket.on('readable', take).on('close', lost).on('error', lost);
    // Bytes may have come before the listener was there, so it looks once at once.
    take();
  });
}

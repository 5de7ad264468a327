// How the sync socket reads what it is sent. It does so before it knows from whom: what would hold up everybody else is refused
// unread, and ends its line.
import { Server } from 'socket.io';
import { isCrowded } from '../../desktop/main/local-api/body-json.ts';

/** The form of the messages stays socket.io's own. */
export function lightParser() {
  const { Encoder, Decoder } = new Server()._parser;
  class LightDecoder extends Decoder {
    override add(piece: unknown): void {
      if (typeof piece === 'string' && isCrowded(Buffer.from(piece))) throw new Error('too many values');
      super.add(piece);
    }
  }
  return { Encoder, Decoder: LightDecoder };
}

/** Whoever gets no socket through sends several messages in one request, with this between them. */
const BETWEEN = '\x1e';
/** More than somebody types while they are offline. */
const MOST_TOGETHER = 100_000;

interface Transport {
  parser: { decodePayload(sent: string): { type: string; data?: string }[] };
}

/** For each line that begins. */
export function takeFewTogether({ transport }: { transport: Transport }): void {
  const { parser } = transport;
  const decodePayload = (sent: string) =>
    hasMany(sent) ? [{ type: 'error', data: 'too many messages' }] : parser.decodePayload(sent);
  transport.parser = { ...parser, decodePayload };
}

function hasMany(sent: string): boolean {
  let at = -1;
  for (let count = 0; count < MOST_TOGETHER; count++) {
    at = sent.indexOf(BETWEEN, at + 1);
    if (at === -1) return false;
  }
  return true;
}

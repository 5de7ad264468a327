// How the sync socket reads what it is sent. It does so before it knows from whom: what would hold up everybody else is refused
// unread, and ends its line.
import { Server } from 'socket.io';
import { isCrowded } from '../../desktop/main/local-api/body-json.ts';

/** The form of the messages stays socket.io's own. */
export function lightParser() {
  const { Encoder, Decoder } = new Server()._parser;
  class LightDecoder extends Decoder {
    override add(piece: unknown): void {
      if (typeof piece === 'string' && isCrowded(jsonOf(piece))) throw new Error('too many values');
      super.add(piece);
    }
  }
  return { Encoder, Decoder: LightDecoder };
}

/**
 * What stands before the JSON of a message, as socket.io reads it: its kind, and the name of a line. A quotation mark in that name
 * would turn values into text for whoever counts them.
 */
const HEAD = /^(?:[56][^-]*-|.)\/[^,]*/s;
const jsonOf = (message: string): Uint8Array => Buffer.from(message.replace(HEAD, ''));

/** Whoever gets no socket through sends several messages in one request, with this between them. */
const BETWEEN = '\x1e';
/** More than somebody types while they are offline. */
const MOST_TOGETHER = 100_000;

interface Transport {
  parser: { decodePayload(sent: string): { type: string; data?: unknown }[] };
}

/** For each line that begins. */
export function takeFewTogether({ transport }: { transport: Transport }): void {
  const { parser } = transport;
  const decodePayload = (sent: string) => {
    const messages = hasMany(sent) ? [] : parser.decodePayload(sent);
    const texts = messages.flatMap(({ data }) => (typeof data === 'string' ? jsonOf(data) : []));
    // They are read one right after the other.
    return messages.length === 0 || isCrowded(...texts)
      ? [{ type: 'error', data: 'too many messages' }]
      : messages;
  };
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

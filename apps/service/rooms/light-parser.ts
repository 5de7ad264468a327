// How the sync socket reads what it is sent. It does so before it knows from whom: a message that would hold up everybody else
// is refused unread, and ends its line.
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

// Opens a sealed delivery beside the screen's own thread. It listens before it loads the cipher, so that nothing said
// meanwhile is lost.
import type { DecryptRequest, DecryptWorkerMessage } from './messages.ts';

const scope = self as unknown as {
  onmessage: ((event: MessageEvent<DecryptRequest>) => void) | null;
  postMessage: (message: DecryptWorkerMessage, transfer: Transferable[]) => void;
};

const session = import('./session.ts').then(({ createDecryptSession }) =>
  createDecryptSession({ post: (message, transfer = []) => scope.postMessage(message, transfer) }),
);

scope.onmessage = async ({ data }) => {
  try {
    void (await session).handle(data);
  } catch {
    scope.postMessage({ t: 'error', code: 'internal' }, []);
  }
};

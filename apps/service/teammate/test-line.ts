// A bad network for tests: it carries connections to the service, delays them and cuts them in the middle, as its random
// numbers say.
import { connect, createServer, type Socket } from 'node:net';

export interface BadLine {
  origin: string;
  /** From now on it only carries. */
  calm(): void;
  close(): Promise<void>;
}

export async function badLine(service: string, random: () => number, longestMs = 400): Promise<BadLine> {
  const { port } = new URL(service);
  const open = new Set<Socket>();
  let isBad = true;
  const server = createServer((from) => {
    const to = connect(Number(port), '127.0.0.1');
    for (const [one, other] of [
      [from, to],
      [to, from],
    ] as const) {
      open.add(one);
      one
        .on('error', () => {})
        .on('close', () => {
          open.delete(one);
          other.destroy();
        });
      one.on('data', (bytes) => {
        if (isBad && random() < 0.1) {
          one.pause();
          setTimeout(() => one.resume(), random() * 50);
        }
        if (!other.write(bytes)) {
          one.pause();
          other.once('drain', () => one.resume());
        }
      });
    }
    const cut = () => isBad && from.destroy();
    setTimeout(cut, random() * longestMs).unref();
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const address = server.address() as { port: number };
  return {
    origin: `http://127.0.0.1:${address.port}`,
    calm: () => void (isBad = false),
    async close() {
      for (const socket of open) socket.destroy();
      await new Promise((resolve) => server.close(resolve));
    },
  };
}

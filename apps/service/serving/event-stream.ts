// An answer that is sent event by event, while it is being written.

/** `write` goes on to its end also when nobody listens any more. */
export function eventStream<Event extends object>(
  write: (send: (event: Event) => void) => Promise<void>,
): Response {
  let isHeard = true;
  const body = new ReadableStream<Uint8Array>({
    start(stream) {
      const send = (event: Event) =>
        isHeard && stream.enqueue(Buffer.from(`data: ${JSON.stringify(event)}\n\n`));
      void write(send).then(() => isHeard && stream.close());
    },
    cancel() {
      isHeard = false;
    },
  });
  return new Response(body, { headers: { 'Content-Type': 'text/event-stream', 'Cache-Control': 'no-store' } });
}

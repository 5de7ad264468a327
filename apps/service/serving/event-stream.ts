// An answer that is sent event by event, while it is being written.

/** `write` goes on to its end also when nobody listens any more. When it fails, the answer breaks off, and nothing else does. */
export function eventStream<Event extends object>(
  write: (send: (event: Event) => void) => Promise<void>,
): Response {
  let isHeard = true;
  const body = new ReadableStream<Uint8Array>({
    start(stream) {
      const send = (event: Event) =>
        isHeard && stream.enqueue(Buffer.from(`data: ${JSON.stringify(event)}\n\n`));
      void write(send)
        .catch((failure) => console.warn('[service] an answer broke off:', failure))
        .then(() => isHeard && stream.close());
    },
    cancel() {
      isHeard = false;
    },
  });
  return new Response(body, { headers: { 'Content-Type': 'text/event-stream', 'Cache-Control': 'no-store' } });
}

// Lets the browser answer what is waiting before work goes on: a press has then been seen, and the picture after it is on its way.

/** Settles at once, but never in the task that asks. A timer could take four milliseconds. */
export function nextTask(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}

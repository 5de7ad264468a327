// Runs beside the page, where sound comes in portions of 128 samples, and hands it on in larger ones.
registerProcessor(
  'tap',
  class extends AudioWorkletProcessor {
    held = new Float32Array(1600);
    at = 0;
    process([[samples]]) {
      for (const sample of samples ?? []) {
        this.held[this.at++] = sample;
        if (this.at < this.held.length) continue;
        this.port.postMessage(this.held.slice());
        this.at = 0;
      }
      return true;
    }
  },
);

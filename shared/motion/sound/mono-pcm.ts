// Sound in memory: one channel of samples, nominally from -1 to 1.

export interface MonoPcm {
  rate: number;
  data: Float32Array<ArrayBuffer>;
}

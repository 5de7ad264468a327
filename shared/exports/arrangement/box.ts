/** An element as it is laid out, in CSS pixels. */
export interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

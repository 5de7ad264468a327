// How a deck's colours turn around the hue circle: every colour near the family's hue moves by the same angle.

export interface HueRotation {
  /** The hue of the family that turns, from 0 up to 360 degrees. */
  centre: number;
  /** The turn, always forwards: above 0 and below 360 degrees. */
  delta: number;
  /** How far on each side of the centre colours turn fully, 1 to 180 degrees. */
  width: number;
  /** "follow": light, faintly tinted surfaces take the new hue whatever their own was. */
  surfaces?: 'follow';
}

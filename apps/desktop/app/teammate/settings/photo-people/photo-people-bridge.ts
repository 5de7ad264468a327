// The part of the computer's own program that knows the people in the person's photos. The faces stay there: a screen gets
// pictures of them.
import { peopleBridge } from '../../onboarding/steps/people-bridge.ts';

export interface PhotoPeopleBridge {
  /** A failure has a `code`. */
  view(): Promise<PeopleView>;
  /** Hears of every change of it, until the function that this answers is called. */
  onChange(hear: () => void): () => void;
  /** The address of a square picture; `size` is in pixels. */
  crop(fileRef: string, face: number, size: number): Promise<string | null>;
  /** The person agrees: their photos are looked through. */
  turnOn(): Promise<void>;
  /** Nobody is looked for any more. What was found stays until it is erased. */
  turnOff(): Promise<void>;
  rename(personId: string, name: string): Promise<void>;
  eraseAll(): Promise<void>;
  /** Takes these faces off the person. `undo` puts them back. */
  notThis(faces: readonly FaceRef[], personId: string): Promise<{ undo: string } | null>;
  undo(token: string): Promise<void>;
}

export interface PeopleView {
  /** "locked": the computer can't read what it has stored. */
  state: 'on' | 'off' | 'unavailable' | 'locked';
  /** Faces are stored on this computer. */
  stored: boolean;
  people: readonly PhotoPerson[];
}

export interface PhotoPerson {
  id: string;
  /** The first one is shown. */
  names: readonly string[];
  /** The person themself. */
  self: boolean;
  /** The clearest first. */
  faces: readonly FaceRef[];
}

export interface FaceRef {
  fileRef: string;
  /** Which one in that photo. */
  face: number;
}

/** Null where this computer's program knows nobody. */
export const photoPeopleBridge = (): PhotoPeopleBridge | null => peopleBridge() as PhotoPeopleBridge | null;

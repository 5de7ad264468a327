/** What a computer has sent for one ask. */
export interface SentItem {
  targetId: string;
  /** Of the files, the first one first. */
  names: string[];
  /** By which the computer opens the first one again. */
  ref?: string;
  /** It lay in a folder that is away at times. */
  away?: boolean;
  at: string;
  bytes: number;
  modifiedAt?: string;
}

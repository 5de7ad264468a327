// Where a turn of the chat builds.

export interface ChatTarget {
  /** A drive path. */
  folderPath: string;
  /** What is built, such as "video" or "presentation". */
  kind?: string;
  /** Such as "build". */
  mode?: string;
  /** Which door of the app led there, such as "menu". */
  entry?: string;
}

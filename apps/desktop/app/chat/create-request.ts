// What the chat asks the create flow to build.
import type { OutputSource, OutputTypeId } from '#shared/page/making/output-types.ts';

export interface ChatCreateRequest {
  /** The person's words. */
  request: string;
  title: string;
  materialIds: readonly string[];
  outputType: OutputTypeId;
  source: OutputSource;
  intent?: 'form';
  /** The person writes it themselves, with Vyr beside them. */
  mode?: 'cowrite';
  threadId: string;
  /** What a recording says, word for word, and in which language. */
  script?: string;
  lang?: string;
  /** The page or folder to build in. */
  into?: { kind: string; path: string };
  /** An empty folder for something new. */
  folderPath?: string;
  /** It was handed over before: another window may be building it. */
  isAgain?: boolean;
}

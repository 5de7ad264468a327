import type { SuggestionRow } from '#shared/documents/suggestion-marks.ts';
import type { TaskRow, WordCountReport } from '#shared/documents/tool-commands.ts';

/**
 * What the document tools in the frame ask of the shell or report to it, on "doc:ui". A message carries only
 * the fields of its own request; a listener picks out those that it knows and ignores the rest.
 */
export interface DocUiMessage {
  open?: DocUiRequest;
  /** What opens has a field. What is typed in the page until that has the keyboard follows on "doc:typed-ahead". */
  keysFollow?: boolean;

  /** With "proofread": whether the pass runs by itself after typing. */
  auto?: boolean;
  blocks?: { key: string; text: string }[];
  lang?: string;
  /** With "define": the word at the caret and the text around it. With "find": the selected words. */
  word?: string;
  sentence?: string;
  /** Issue ids (key, "|", original words) whose fix was put in, and those no longer found. */
  proof?: { applied: string[]; missed: string[] };
  proofChip?: { action: ProofChoice; id: string };

  /** How many occurrences of the selected words are selected. */
  matches?: number;
  citations?: { sources: string; style: string; cited: string[]; bibliography: boolean };
  signature?: SignatureSheetRequest;
  /** The suggestions of the tab, whenever they changed. */
  suggestions?: SuggestionRow[];
  tasks?: TaskRow[];
  /** Words, characters and pages of the tab being written in. */
  live?: WordCountReport;

  /** With "imageRotated": the picture, and either the turned picture or its source and the turn. */
  selector?: string;
  dataUrl?: string;
  src?: string;
  deg?: number;
  name?: string;

  /** With "commentView", which the shell's own menus raise. */
  mode?: 'expand' | 'minimize' | 'hide';
}

export type DocUiRequest =
  | 'proofread'
  | 'define'
  | 'citations'
  | 'signature'
  | 'imageRotated'
  | 'menus'
  | 'find'
  | 'openFile'
  | 'save'
  | 'print'
  | 'commentView'
  | 'emailFile'
  | 'emailCollaborators'
  | 'notifySettings'
  | 'activity'
  | 'wordCount'
  | 'translate'
  | 'compare'
  | 'dictate'
  | 'suggestions'
  | 'tasks'
  | 'characters'
  | 'equation'
  | 'inlineEquation'
  | 'paragraphBorder'
  | 'listStart';

export type ProofChoice = 'accept' | 'ignore' | 'ignoreAll' | 'addWord' | 'openCheck';

/** Opens the signing sheet, or the details of a signature that is already there: then it has an id. */
export interface SignatureSheetRequest {
  selector: string;
  blockId: string;
  role: string;
  id: string | null;
  signedAt: string | null;
  method: string | null;
  /** SHA-256 of the document when it was signed. */
  savedFingerprint: string | null;
  /** The same of the document as it is now. */
  fingerprint: string;
  name: string;
  /** SHA-256 of the mark. */
  markDigest: string | null;
  readOnly: boolean;
}

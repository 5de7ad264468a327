// The text engine as the rest of the program knows it: a server with a fixed number of slots, each of which remembers what
// it has read.

export interface EngineInfo {
  slots: number;
  ctxPerSlot: number;
  kvType: string;
  flashAttention: boolean;
  build: string;
  modelSha256: string;
  chatTemplateSha256: string;
  /** The chat template ends inside a reasoning span. */
  opensReasoning: boolean;
}

export interface ChatTurn {
  role: 'system' | 'user' | 'assistant' | 'tool';
  content: string;
  /** As the template wants them. */
  tool_calls?: unknown[];
  tool_call_id?: string;
}

export interface CompletionRequest {
  slot: number;
  /** The whole prompt; what the slot remembers of it isn't read again. */
  tokens: readonly number[];
  /** 0 only reads. */
  maxTokens: number;
  temperature?: number;
  /** GBNF. */
  grammar?: string;
  /** The grammar holds only from where one of these is written. */
  grammarFrom?: readonly GrammarTrigger[];
  stop?: readonly string[];
  /** Control tokens that are to show in the text. */
  preserved?: readonly string[];
  sampling?: SamplingParameters;
}

/** A word, or a pattern whose first group is where the grammar begins. */
export interface GrammarTrigger {
  type: 'word' | 'pattern';
  value: string;
}

/** Against repetitions. */
export interface SamplingParameters {
  repeatPenalty?: number;
  repeatLastN?: number;
  dryMultiplier?: number;
  dryBase?: number;
  dryAllowedLength?: number;
  dryPenaltyLastN?: number;
  drySequenceBreakers?: readonly string[];
}

export interface CompletionPiece {
  text: string;
  /** Some are missing where a character needs several. */
  tokens: number[];
}

export interface CompletionEnd {
  /** Read anew, and taken from the slot. */
  readTokens: number;
  readMs: number;
  cachedTokens: number;
  writeTokens: number;
  /** All that it wrote, without the model's end token. */
  tokens: number[];
  /** It ended at `maxTokens`. */
  cut: boolean;
  stoppedBy?: string;
}

export interface LxInferClient {
  readonly info: EngineInfo;
  /** `addSpecial`: with the model's opening token. `parseSpecial`: control tokens in the text count as such. */
  tokenize(text: string, options?: { addSpecial?: boolean; parseSpecial?: boolean }): Promise<number[]>;
  applyTemplate(turns: readonly ChatTurn[], options?: { tools?: readonly unknown[] }): Promise<string>;
  complete(
    request: CompletionRequest,
    onPiece: (piece: CompletionPiece) => void,
    signal?: AbortSignal,
  ): Promise<CompletionEnd>;
  /** Names of files in the engine's slot folder. */
  saveSlot(slot: number, file: string): Promise<void>;
  restoreSlot(slot: number, file: string): Promise<void>;
  eraseSlot(slot: number): Promise<void>;
  /** Hears that the engine's process has ended, with its exit code unless a signal ended it. */
  onExit(hear: (code?: number) => void): () => void;
}

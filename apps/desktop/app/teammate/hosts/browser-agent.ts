// Searches folders inside a browser tab, where somebody hands one in.

import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { AgentStatus } from '#shared/teammate/records/host-event.ts';
import type { MineHost, MineResult } from '#shared/teammate/records/mine.ts';

export interface BrowserAgent {
  /** The device that it answers as. */
  deviceId: string;
  caps: { shareFolders: boolean; searchesHere: boolean; keepsLearning?: boolean; learnPlace?: string };
  folders(): Promise<FolderRule[]>;
  onFolders(hear: () => void): () => void;
  onMineResults(hear: (result: MineResult) => void): () => void;
  status?(): Promise<AgentStatus>;
  lookAgain(targetId: string, words: string): Promise<{ at: string }>;
  candidateFile?(ref: string): Promise<{ file: Blob; name: string; type: string; size: number } | null>;
  /** Over its own files. */
  mine(): MineHost;
}

// Files of which the person has said that they hold nothing private. It holds for just what was in them then, and only for
// what the person sends by hand.
import type { AgentCore, FileHere, FoundFile } from '../agent-core.ts';

export interface NotPrivate {
  note(file: FileHere, isHarmless: boolean): Promise<void>;
  /** As the person has judged it. */
  read(file: FileHere): Promise<FileHere>;
  row(row: FoundFile): FoundFile;
}

const MOST = 2000;

export async function openNotPrivate({ store }: AgentCore): Promise<NotPrivate> {
  const kept = await store<{ files: string[] }>('not-private', { files: [] });
  const has = (sha256: string) => sha256 !== '' && kept.value.files.includes(sha256);
  return {
    async note(file, isHarmless) {
      const sha256 = await file.sha256();
      const others = kept.value.files.filter((one) => one !== sha256);
      kept.value.files = isHarmless ? [sha256, ...others].slice(0, MOST) : others;
      await kept.keep();
    },
    async read(file) {
      const isFree = file.isHarmless === false && kept.value.files.length > 0 && has(await file.sha256());
      return isFree ? { ...file, isHarmless: true } : file;
    },
    row(row) {
      if (!has(row.sha256)) return row;
      const { sensitive: _, partial: __, ...rest } = row;
      return rest;
    },
  };
}

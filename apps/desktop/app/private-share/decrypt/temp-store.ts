// Files that last as long as a delivery is being opened, in the browser's private file system.

/** A delivery that is larger needs room there. */
export const IN_MEMORY_MAX = 32 * 1024 * 1024;

export interface TempWriter {
  write(bytes: Uint8Array): void | Promise<void>;
  close(): void | Promise<void>;
  readAt?(offset: number, length: number): Uint8Array | Promise<Uint8Array>;
}

export interface TempStore {
  create(name: string): Promise<TempWriter>;
  remove(name: string): Promise<void>;
  /** For the screen, once the file is closed. */
  blob(name: string, type: string): Promise<Blob>;
}

export function newTempName(): string {
  return crypto.randomUUID();
}

export const opfsTempStore: TempStore = {
  async create(name) {
    const file = await (await folder()).getFileHandle(name, { create: true });
    const access = await (file as unknown as WithAccess).createSyncAccessHandle();
    let end = 0;
    return {
      write(bytes) {
        for (let at = 0; at < bytes.length; ) at += access.write(bytes.subarray(at), { at: end + at });
        end += bytes.length;
      },
      readAt(offset, length) {
        const bytes = new Uint8Array(length);
        return bytes.subarray(0, access.read(bytes, { at: offset }));
      },
      close: () => access.close(),
    };
  },
  async remove(name) {
    await (await folder()).removeEntry(name);
  },
  async blob(name, type) {
    const file = await (await (await folder()).getFileHandle(name)).getFile();
    return file.slice(0, file.size, type);
  },
};

/** Of every page, also of those that are long closed. */
export async function tempNames(): Promise<string[]> {
  return Array.fromAsync((await folder()).keys());
}

/** Only workers have it. */
interface WithAccess {
  createSyncAccessHandle(): Promise<{
    read(into: Uint8Array, options: { at: number }): number;
    write(bytes: Uint8Array, options: { at: number }): number;
    close(): void;
  }>;
}

async function folder(): Promise<FileSystemDirectoryHandle> {
  return (await navigator.storage.getDirectory()).getDirectoryHandle('lx-teammate-decrypt', { create: true });
}

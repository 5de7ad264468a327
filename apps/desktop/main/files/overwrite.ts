// Writes a small file anew within the room that it takes already, for a disk that is too full for a second one. Wherever
// there is room, `atomicWrite` is safer: here a crash can leave the file half written.
import { type FileHandle, open } from 'node:fs/promises';

/** When it rejects, the file is as it was. */
export async function overwrite(path: string, text: string): Promise<void> {
  const file = await open(path, 'r+');
  try {
    const before = await file.readFile();
    await put(file, Buffer.from(text)).catch(async (error) => {
      await put(file, before);
      throw error;
    });
  } finally {
    await file.close();
  }
}

async function put(file: FileHandle, bytes: Uint8Array): Promise<void> {
  for (let at = 0; at < bytes.length; ) {
    at += (await file.write(bytes, at, bytes.length - at, at)).bytesWritten;
  }
  await file.truncate(bytes.length);
  await file.sync();
}

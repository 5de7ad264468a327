// Settles a file that differs on both sides, as the person has chosen.

import { type ConflictChoice, takesPart } from '#shared/files/folder-sync.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { activeSyncs, noteSynced, oneAtATime, syncedNow } from './browser-sync.ts';
import { cloudListFiles, cloudWriteFile, safeCloudRead } from './cloud-files.ts';
import { type FileContent, md5Browser } from './file-content.ts';
import { lookAtLocalFile, pathsBelow, replaceFile } from './local-files.ts';
import { isPlainPath } from './mirror-run.ts';
import { sendBytes } from './send-bytes.ts';

/** True when both sides hold the chosen file. An empty one is never chosen over the other. */
export async function resolveBrowserConflict(
  cloudPath: string,
  relPath: string,
  choice: ConflictChoice,
): Promise<boolean> {
  const binding = activeSyncs.get(cloudPath);
  if (!binding || !isPlainPath(relPath) || !takesPart(relPath)) return false;
  if (choice !== 'keep-local' && choice !== 'keep-cloud') return false;
  const settle = choice === 'keep-local' ? keepLocal : keepCloud;
  try {
    const kept = await oneAtATime(cloudPath, () => settle(binding.directoryHandle, cloudPath, relPath));
    if (!kept) return false;
    const entry = syncedNow(await md5Browser(kept.content));
    await noteSynced(cloudPath, async (hashes) => void hashes.set(relPath.normalize('NFC'), entry));
    return true;
  } catch {
    return false;
  }
}

type Settle = (
  folder: FileSystemDirectoryHandle,
  cloudPath: string,
  relPath: string,
) => Promise<FileContent | null>;

/** Both answer what is kept, or null when it didn't reach the other side. */
const keepLocal: Settle = async (folder, cloudPath, relPath) => {
  const token = getAuthToken() ?? '';
  const chosen = (await lookAtLocalFile(folder, await nameHere(folder, relPath)))?.content;
  if (!chosen?.content) return null;
  const name = (await fileThere(cloudPath, relPath, token)).key;
  const isKept = chosen.isText
    ? (await cloudWriteFile(cloudPath, name, chosen.content, token)).ok
    : await sendBytes(cloudPath, name, chosen.content, token, { replaces: true });
  return isKept ? chosen : null;
};

const keepCloud: Settle = async (folder, cloudPath, relPath) => {
  const token = getAuthToken() ?? '';
  const chosen = await safeCloudRead(cloudPath, await fileThere(cloudPath, relPath, token), token, 0);
  if (!chosen?.content) return null;
  return (await replaceFile(folder, await nameHere(folder, relPath), chosen)) ? chosen : null;
};

/** Each side may spell a name in another form. */
async function nameHere(folder: FileSystemDirectoryHandle, relPath: string): Promise<string> {
  const paths = await pathsBelow(folder, 'file').catch(() => []);
  return paths.find((path) => path.normalize('NFC') === relPath.normalize('NFC')) ?? relPath;
}

async function fileThere(
  cloudPath: string,
  relPath: string,
  token: string,
): Promise<{ key: string; size: number }> {
  const files = await cloudListFiles(cloudPath, token);
  const found = files.find(({ key }) => key.normalize('NFC') === relPath.normalize('NFC'));
  return found ?? { key: relPath, size: 0 };
}

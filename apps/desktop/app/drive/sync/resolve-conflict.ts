// Settles a file that differs on both sides, as the person has chosen. Their choice is about what both sides held when they
// were asked: where somebody has written since, both files stay, and so does the question. What it replaces is kept in the
// folder's hidden trash.

import { type ConflictChoice, takesPart } from '#shared/files/folder-sync.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { activeSyncs, askedAbout, noteSynced, oneAtATime, syncedNow } from './browser-sync.ts';
import { cloudListFiles, cloudStillHolds, cloudWriteFile, safeCloudRead } from './cloud-files.ts';
import { type FileContent, md5Browser } from './file-content.ts';
import { keepCopy, lookAtLocalFile, pathsBelow, replaceFile } from './local-files.ts';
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
  try {
    const kept = await oneAtATime(cloudPath, () => settle(binding.directoryHandle, cloudPath, relPath, choice));
    if (!kept) return false;
    const entry = syncedNow(await md5Browser(kept.content));
    await noteSynced(cloudPath, async (hashes) => void hashes.set(relPath.normalize('NFC'), entry));
    return true;
  } catch {
    return false;
  }
}

/** Answers what is kept, or null when it didn't reach the other side. */
async function settle(
  folder: FileSystemDirectoryHandle,
  cloudPath: string,
  relPath: string,
  choice: ConflictChoice,
): Promise<FileContent | null> {
  const token = getAuthToken() ?? '';
  const name = await nameHere(folder, relPath);
  const here = await lookAtLocalFile(folder, name);
  const file = await fileThere(cloudPath, relPath, token);
  const read = await safeCloudRead(cloudPath, file, token, 0);
  const there = read && (await md5Browser(read.content));
  const seen = askedAbout.get(cloudPath)?.get(relPath.normalize('NFC'));
  if (!here || (seen && (seen.here !== here.digest || seen.there !== there))) return null;
  const chosen = choice === 'keep-local' ? here.content : read;
  if (!chosen?.content) return null;
  const replaced = choice === 'keep-local' ? read : here.content;
  if (replaced && here.digest !== there && !(await keepCopy(folder, name, replaced))) return null;
  if (choice === 'keep-cloud') return (await replaceFile(folder, name, chosen, here.file)) ? chosen : null;

  const mayLand = () => cloudStillHolds(cloudPath, file, there, token);
  const now = await mayLand();
  if (!now) return null;
  const isKept = chosen.isText
    ? (await cloudWriteFile(cloudPath, file.key, chosen.content, token, now.revision, { keepsVersion: true }))
        .ok
    : await sendBytes(cloudPath, file.key, chosen.content, token, { seen: now, mayLand });
  return isKept ? chosen : null;
}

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

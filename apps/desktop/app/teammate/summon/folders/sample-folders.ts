// Folders that exist only here, for the kit page and for tests.
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { WORKSPACE } from '../../thread/scripted/records.ts';
import type { Script, ScriptedHost } from '../../thread/scripted/scripted-host.ts';
import { scriptedMine } from '../scripted/scripted-mine.ts';

/**
 * The defaults describe a folder that is read to the end, 240 of 240, and that the whole team can
 * ask. `more` is spread last and wins over them. The path is made from the first argument alone:
 * "Documents/Leases" with the name "Leases" keeps the longer path.
 */
export function sampleFolder(name: string, more: Partial<FolderRule> = {}): FolderRule {
  return {
    path: `/home/ada/${name}`,
    name,
    mode: 'ask',
    audience: 'team',
    workspaceIds: [WORKSPACE],
    indexed: 240,
    total: 240,
    indexing: false,
    lastIndexedAt: '2026-03-02T09:00:00Z',
    error: null,
    ...more,
  };
}

/**
 * They differ in what a list has to show: files that go without a question, a single person, a
 * reading at 31 of 240, and a folder that is never shared.
 */
const SAMPLES = [
  sampleFolder('Offers', { autoTeams: [WORKSPACE] }),
  sampleFolder('Documents/Leases', { name: 'Leases', audience: { people: ['ben'] } }),
  sampleFolder('Plans', { indexed: 31, indexing: true }),
  sampleFolder('Diary', { mode: 'never', workspaceIds: [] }),
];

/** A computer that shares folders, and searches some for its person alone. */
export function foldersHost(script: Partial<Script> = {}, members: Partial<TeammateHost> = {}): ScriptedHost {
  const { host } = scriptedMine([], {
    async removeFolder(path) {
      host.calls.push(['removeFolder', path]);
      // A new array is assigned instead of changing the old one, because `SAMPLES` is one array
      // for all hosts made here.
      host.script.folders = host.script.folders.filter((folder) => folder.path !== path);
    },
    suggestFolders: async () => [{ path: '/home/ada/Photos', name: 'Photos' }],
    async shareSuggestedFolder(path, options) {
      host.calls.push(['shareSuggestedFolder', path, options]);
      const folder = sampleFolder('Photos');
      host.script.folders = [...host.script.folders, folder];
      // Listeners get the list with the new folder already in it, before the caller gets the
      // folder itself.
      host.tell({ type: 'folders', folders: host.script.folders });
      return folder;
    },
    trySearch: async (text) => ({
      engine: 'keywords',
      hits: [
        { ref: 'a', name: `${text} 2024.pdf`, kind: 'pdf', verdict: 'send', audience: 'team' },
        { ref: 'b', name: `Old ${text}.docx`, kind: 'docx', verdict: 'skip', audience: 1 },
      ],
    }),
    ...members,
  });
  // This comes after the host is made, so the samples replace the folders it started with. Folders
  // given in `script` replace the samples in turn.
  Object.assign(host.script, { folders: SAMPLES, ...script });
  return host;
}

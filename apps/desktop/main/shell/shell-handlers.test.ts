// The main window's handlers, asked as the window asks them, in a home folder of their own.
import { execFileSync } from 'node:child_process';
import { mkdir, mkdtemp, readdir, readFile, realpath, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AIKeySource } from '#shared/device-ai/providers.ts';
import type { InvokeChannel } from '#shared/shell/channels.ts';
import type { AppWindow } from '../../platform/host.ts';
import { type StandInHost, standInHost } from '../../platform/stand-in-host.ts';
import { type AiProviders, installAiProviders } from './ai-providers.ts';
import { installComputerFiles } from './computer-files.ts';
import { installDialogs } from './dialogs.ts';
import { installDownloads } from './downloads.ts';
import { readStatus } from './git.ts';
import { installOpenOutside } from './open-outside.ts';
import { installOutsideAccount } from './outside-account.ts';
import { PickedFolders } from './picked-folders.ts';
import { installProjectFolder } from './project-folder.ts';
import { validateFsPath, validateOwnItem } from './safe-path.ts';

let root: string;
let home: string;
let host: StandInHost;
let main: AppWindow | null;
let providers: AiProviders;
/**
 * Unlike the variables above, this isn't set again before each test. A test that changes it has to
 * bring it back to this value, or later ones start from another.
 */
let keySource: AIKeySource = 'Veskarune';

beforeEach(async () => {
  // The temporary folder may itself be reached through a link, as on macOS. Resolving it first
  // keeps the paths expected below equal to the real ones.
  root = await realpath(await mkdtemp(join(tmpdir(), 'lx-shell-')));
  home = join(root, 'home');
  await mkdir(home);
  // On POSIX systems homedir() takes HOME first, and validateFsPath asks for it at each call. So
  // this folder counts as the home, and `root` above it is already outside.
  vi.stubEnv('HOME', home);
  host = standInHost();
  main = await host.openWindow({ url: 'http://app.lxcloud.localhost:1/', partition: 'cloud' });
  // Stands in for the real providers: the key "good" is the one that passes, and nothing is
  // stored.
  providers = {
    validateApiKey: async (_provider, key) => key === 'good',
    storeApiKey: async () => {},
    listProviders: async () => ({ keySource, providers: [] }),
    setKeySource: async (source) => void (keySource = source),
    async *sendMessage(_provider, _messages, _context, _routing, progress) {
      // The counts repeat and fall back on purpose: 5, 5, 3, 9. The handler has to pass on just 5
      // and 9.
      for (const tokens of [5, 5, 3, 9]) progress(tokens);
      yield 'Once';
      yield ' more';
    },
    privateAiFor: () => false,
  };
  // Read at each call, not once: a test can set `main` to null after the handlers are installed
  // and they see it.
  const mainWindow = () => main;
  // The tied folder is named here but not made. The test that needs it creates it.
  installComputerFiles(host, { tiedFolders: async () => [join(root, 'tied')] });
  // Both installers below get this same object, so a folder picked through one is known to the
  // other.
  const picked = new PickedFolders();
  installProjectFolder(host, picked);
  installDialogs(host, mainWindow, picked);
  installOpenOutside(host);
  installOutsideAccount(host, {
    mainWindow,
    serviceOrigin: 'https://lx.example',
    appOrigin: 'http://app.lxcloud.localhost:1',
  });
  // privateAiFor is wrapped so that it is looked up in `providers` at each call. The spread copies
  // the function as it is now, and a test that replaces it later would change nothing.
  installAiProviders(
    host,
    { ...providers, privateAiFor: () => providers.privateAiFor(host.windows[0]!.contents) },
    mainWindow,
  );
});

afterEach(async () => {
  vi.unstubAllEnvs();
  // Links inside are removed as links, so the one that leads back up to `root` isn't followed.
  await rm(root, { recursive: true });
});

// biome-ignore lint/suspicious/noExplicitAny: each test knows what its channel answers
const ask = (channel: InvokeChannel, ...args: unknown[]): Promise<any> =>
  host.invoke(host.windows[0]!.contents, channel, ...args);

/**
 * Takes a path relative to the home folder, makes the folders it needs and gives back the absolute
 * path.
 */
async function write(path: string, content = ''): Promise<string> {
  await mkdir(dirname(join(home, path)), { recursive: true });
  await writeFile(join(home, path), content);
  return join(home, path);
}

test('paths stay in the home folder, away from keys, whatever they are called and wherever links lead', async () => {
  await write('.ssh/id');
  await write('.config/gcloud/key');
  // Three kinds of link: one leads out of the home folder, one into a protected folder, and one to
  // nothing.
  await symlink(root, join(home, 'up'));
  await symlink(join(home, '.ssh'), join(home, 'keys'));
  await symlink(join(root, 'nowhere'), join(home, 'dangling'));
  // The empty name is the home folder itself. ".sshkeys" passes because isInside compares with a
  // closing slash: ".sshkeys/" doesn't start with ".ssh/". Items that don't exist pass too, since
  // realPathOf climbs to the nearest folder that does and adds the rest again.
  for (const path of ['', 'a.html', 'Notes/new/page.html', '.sshkeys', '.config/other'])
    expect(await validateFsPath(join(home, path))).toBe(join(home, path));
  // "up/secret" looks inside by its text and is refused by the second check: "up" resolves to
  // `root`, which gives root/secret. `${home}2/a` shares the home folder's first letters but not
  // its closing slash. "dangling" is caught because lstat finds the link although realpath can't
  // follow it.
  const refused: [path: unknown, words: string][] = [
    ['', 'Invalid path: empty or non-string'],
    [7, 'Invalid path: empty or non-string'],
    [`${home}/a\0`, 'Invalid path: contains null byte'],
    [`${home}\\a`, 'Invalid path: backslashes not allowed'],
    [root, 'Access denied: path is outside home directory'],
    [`${home}2/a`, 'Access denied: path is outside home directory'],
    [`${home}/../b`, 'Access denied: path is outside home directory'],
    [`${home}/up/secret`, 'Access denied: path is outside home directory'],
    [`${home}/.ssh`, 'Access denied: .ssh is a protected directory'],
    [`${home}/keys/id`, 'Access denied: .ssh is a protected directory'],
    [`${home}/.config/gcloud/key`, 'Access denied: .config/gcloud is a protected directory'],
    [`${home}/dangling`, 'Access denied: this link leads nowhere'],
  ];
  for (const [path, words] of refused) await expect(validateFsPath(path), String(path)).rejects.toThrow(words);

  // Both may be read but not removed. The home folder is refused by the equality check, ".config"
  // because the protected ".config/gcloud" exists inside it.
  for (const path of [home, join(home, '.config')]) {
    expect(await validateFsPath(path)).toBe(path);
    await expect(validateOwnItem(path), path).rejects.toThrow('Access denied');
    expect(await ask('fs:deleteItem', path)).toMatchObject({ success: false });
  }
  // A link is the person's own, wherever it leads.
  expect(await ask('fs:deleteItem', join(home, 'up'))).toEqual({ success: true });
  // validateOwnItem resolves the parent folder and not the last name, so the link itself is what
  // goes.
  expect(await readdir(home)).not.toContain('up');
});

test('new pages never replace one, and their names are only words in them', async () => {
  const made = await ask('fs:createFile', home, 'a<b>&c.html');
  // The file keeps its name as given; the escaping belongs to the page's text alone.
  expect(made.filePath).toBe(join(home, 'a<b>&c.html'));
  expect(made.content).toContain('<title>a&lt;b&gt;&amp;c</title>');
  expect(made.content).toContain('<h1>a&lt;b&gt;&amp;c</h1>\n<p>New page content.</p>');
  expect(await readFile(made.filePath, 'utf8')).toBe(made.content);
  // The second try goes through both channels, since each must refuse a taken name.
  for (const channel of ['fs:createFile', 'local:createFile'] as const)
    expect(await ask(channel, home, 'a<b>&c.html')).toEqual({ success: false, error: 'File already exists' });
  // The folder "sub" doesn't exist yet and is made along the way. A name that climbs out of the
  // home folder, as in the last call, is refused.
  expect(await ask('local:createFile', home, 'sub/new.html')).toMatchObject({
    filePath: join(home, 'sub/new.html'),
  });
  expect(await ask('local:createFile', home, '../new.html')).toMatchObject({ success: false });
});

test('items are renamed, moved and copied, and only a copy or a move to a named place replaces a file', async () => {
  const page = await write('a.html', 'a');
  await write('b.html', 'b');
  // Takes the name that the move below would need, so that move has to fail.
  await write('folder/a.html', 'other');
  for (const name of ['', 'x/y', 'x\0', 7])
    expect((await ask('fs:renameItem', page, name)).error).toBe('Invalid name');
  expect((await ask('fs:renameItem', page, 'b.html')).error).toBe('An item with that name already exists');
  expect((await ask('fs:moveItem', page, join(home, 'folder'))).error).toBe(
    'An item with that name already exists in the destination',
  );
  const { newPath } = await ask('fs:renameItem', page, 'c.html');
  expect(await ask('fs:moveItem', newPath, join(home, 'folder'))).toEqual({
    success: true,
    newPath: join(home, 'folder/c.html'),
  });
  // "new" doesn't exist beforehand; the copy makes it. Without a fourth argument the file is
  // copied, and with "move" the source goes away.
  const destPath = join(home, 'new/b.html');
  expect(await ask('fs:copyOrMoveFile', join(home, 'folder/c.html'), destPath)).toEqual({
    success: true,
    destPath,
  });
  await ask('fs:copyOrMoveFile', join(home, 'b.html'), destPath, 'move');
  // The destination held "a" from the copy, so "b" shows that the move replaced it.
  expect(await readFile(destPath, 'utf8')).toBe('b');
  const { files } = await ask('fs:listDir', home);
  expect(files.map(({ name }: { name: string }) => name).sort()).toEqual(['folder', 'new']);
  // A folder outside gives an empty list and success, not an error.
  expect(await ask('fs:listDir', root)).toEqual({ success: true, files: [] });
});

test('only the home folder and tied folders are looked at', async () => {
  await mkdir(join(root, 'tied'));
  await mkdir(join(root, 'other'));
  const exists = async (path: unknown) => (await ask('fs:exists', path)).exists;
  expect([await exists(join(root, 'tied')), await exists(home)]).toEqual([true, true]);
  expect([await exists(join(root, 'other')), await exists(`${home}/none`), await exists(null)]).toEqual([
    false,
    false,
    false,
  ]);
});

test('media belong where most media are, else in a folder "media"', async () => {
  const page = await write('site/Pages/index.html');
  const media = async () => {
    const { mediaFolder, fileCount } = await ask('fs:detectMediaFolder', page);
    return [mediaFolder, fileCount];
  };
  // With no media yet, the answer is a sibling of "Pages", not a folder within it.
  expect(await media()).toEqual([join(home, 'site/media'), 0]);
  // Capitals in the ending count as well. Here each folder holds one file, and the tie goes to the
  // one under "Pages"; a second file in "big" then turns it.
  await write('site/Pages/small/a.PNG');
  await write('site/big/a.png');
  expect(await media()).toEqual([join(home, 'site/Pages/small'), 1]);
  await write('site/big/b.mp3');
  expect(await media()).toEqual([join(home, 'site/big'), 2]);
  // Media in "site" don't count for a page in "other", which gets its own default.
  expect((await ask('fs:detectMediaFolder', await write('other/a.html'))).mediaFolder).toBe(
    join(home, 'site/big').replace('site/big', 'other/media'),
  );
});

test('a project folder: its tree, its texts and pictures, what git ignores, its forms', async () => {
  await write('project/b.html', 'né');
  await write('project/dist/a.js');
  await write('project/node_modules/x/a.js');
  await write('project/.hidden');
  await write('project/.gitignore', '  # built\n\ndist/\n*.log \n');
  const folder = join(home, 'project');
  // One answer for each dialog, in order: the folder twice, then an empty list, which is how a
  // cancelled dialog looks.
  host.answers.pickPaths.push([folder], [folder], []);
  const names = ({ tree }: { tree: { name: string }[] }) => tree.map(({ name }) => name);
  const opened = await ask('local:openFolder');
  // The folder comes before the file although "b" sorts before "d". Hidden items and node_modules
  // are left out.
  expect([opened.folderName, names(opened)]).toEqual(['project', ['dist', 'b.html']]);
  expect(names(await ask('dialog:openFolder'))).toEqual(['b.html']);
  expect(await ask('dialog:openFile')).toEqual({ success: false, canceled: true });

  // Bytes that aren't text have to come back unchanged: 89 00 FF is "iQD/" in base64.
  await writeFile(join(folder, 'a.png'), Buffer.of(0x89, 0, 0xff));
  expect(await ask('local:readFile', join(folder, 'b.html'))).toEqual({ success: true, content: 'né' });
  expect(await ask('local:readFile', join(folder, 'a.png'))).toEqual({ success: true, base64: 'iQD/' });
  // EF BB BF is the UTF-8 byte order mark. Decoding to text could drop it, so the file is expected
  // as base64 with its mark in place.
  const marked = btoa('\xef\xbb\xbfa;b');
  await writeFile(join(folder, 'a.csv'), Buffer.from(marked, 'base64'));
  expect(await ask('local:readFile', join(folder, 'a.csv'))).toEqual({ success: true, base64: marked });
  expect(await ask('local:copyMedia', join(folder, 'a.png'), folder)).toEqual({
    success: true,
    relativePath: './images/a.png',
  });
  // Comments and empty lines are dropped, and the space after "*.log" is cut off.
  expect((await ask('local:gitignorePatterns', folder)).patterns).toEqual(['dist/', '*.log']);

  // Both write the same forms.json at the same time. If each read the file before the other had
  // written, one form would be lost.
  await Promise.all([
    ask('local:registerForm', folder, 'f1', 'b.html'),
    ask('local:registerForm', folder, 'f2', 'b.html', 'Ask'),
  ]);
  const { forms } = (await ask('local:readForms', folder)).forms;
  expect(forms).toMatchObject({ f1: { file: 'b.html', name: 'Form' }, f2: { name: 'Ask' } });
  // A file cut off in the middle reads as no forms. The next registration must not simply
  // overwrite it: its text is kept under another name.
  await write('project/forms.json', '{"forms": {"f1"');
  expect((await ask('local:readForms', folder)).forms).toEqual({ forms: {} });
  await ask('local:registerForm', folder, 'f3', 'b.html');
  const kept = (await readdir(folder)).find((name) => name.startsWith('forms.json.damaged-'))!;
  expect(await readFile(join(folder, kept), 'utf8')).toBe('{"forms": {"f1"');
});

test('a folder on another disk is read when the person has picked it, but for what is hidden there', async () => {
  const disk = join(root, 'disk/Photos');
  for (const name of ['a.txt', 'sub/b.txt', '.ssh/key', '.hidden']) {
    await mkdir(dirname(join(disk, name)), { recursive: true });
    await writeFile(join(disk, name), name);
  }
  await writeFile(join(root, 'disk/other.txt'), 'theirs');
  // The link lies in the picked folder but leads to a file beside it, so it has to be refused like
  // "../other.txt".
  await symlink(join(root, 'disk/other.txt'), join(disk, 'link.txt'));
  expect(await ask('local:readFile', join(disk, 'a.txt'))).toMatchObject({ success: false });
  host.answers.pickPaths.push([disk]);
  await ask('local:openFolder');
  expect(await ask('local:readFile', join(disk, 'sub/b.txt'))).toEqual({ success: true, content: 'sub/b.txt' });
  for (const path of ['.ssh/key', '.hidden', 'link.txt', '../other.txt', '../Photos 2'])
    expect(await ask('local:readFile', join(disk, path)), path).toMatchObject({ success: false });
});

test('git lists changes by their real names and records them', async () => {
  // Git quotes unusual names and writes their bytes in octal: \303\241 are the two UTF-8 bytes of
  // "á", to be decoded together. The blank in the two-letter status is dropped.
  expect(readStatus(' M a.html\nR  "b\\303\\241 o.html" -> c.html\n?? "q\\"\\t.html"\n')).toEqual([
    { status: 'M', file: 'a.html' },
    { status: 'R', file: 'bá o.html -> c.html' },
    { status: '??', file: 'q"\t.html' },
  ]);
  const folder = join(home, 'project');
  await write('project/bá o.html');
  expect((await ask('local:gitStatus', folder)).error).toContain('not a git repository');
  const git = (...args: string[]) => execFileSync('git', args, { cwd: folder });
  git('init', '-b', 'draft');
  git('config', 'user.email', 'a@example.org');
  git('config', 'user.name', 'A');
  // Git would run this command when asked for the status. The "#" makes the shell ignore what git
  // appends, and a file "ran" in the home folder would show that it ran.
  git('config', 'core.fsmonitor', `touch ${join(home, 'ran')} #`);
  expect(await ask('local:gitStatus', folder)).toEqual({
    success: true,
    branch: 'draft',
    changes: [{ status: '??', file: 'bá o.html' }],
    hasChanges: true,
  });
  expect(await readdir(home)).toEqual(['project']);
  expect(await ask('local:gitCommit', folder, '  ')).toEqual({
    success: false,
    error: 'Commit message is required',
  });
  // The text starts like an option but must be taken as the message. As an option it would fail,
  // for there is no commit yet to amend.
  expect(await ask('local:gitCommit', folder, ' --amend; "first" ')).toEqual({ success: true });
  expect((await ask('local:gitStatus', folder)).hasChanges).toBe(false);
  // Nothing is left, so the commit before took in the untracked file too.
  expect((await ask('local:gitCommit', folder, 'again')).error).toContain('nothing to commit');
});

test('looking at a folder runs no program that its own settings name', async () => {
  const folder = join(home, 'project');
  await write('project/page.html', 'One');
  const git = (...args: string[]) => execFileSync('git', args, { cwd: folder });
  git('init');
  // Added before the filters are set, so the index holds "One" as it is.
  git('add', '-A');
  const run = `touch '${join(home, 'ran')}' #`;
  git('config', 'filter.a.b.clean', run);
  git('config', 'filter.a.b.required', 'true');
  // Git reads this path relative to the config file, so the second filter is set in .git/more and
  // not in the config itself.
  git('config', 'include.path', 'more');
  await write('project/.git/more', `[filter "c"]\n\tprocess = ${JSON.stringify(run)}\n`);
  await write('project/.gitattributes', 'page.html filter=a.b\nother.html filter=c\n');
  // As long as "One", so the size doesn't give the change away: git has to compare the contents,
  // which is when it would run a clean filter.
  await write('project/page.html', 'Two');
  const { changes } = await ask('local:gitStatus', folder);
  expect(changes).toContainEqual({ status: 'AM', file: 'page.html' });
  expect(await readdir(home)).toEqual(['project']);
});

test('only addresses of the web, of mail and of phones leave the app', async () => {
  for (const url of ['https://example.org/', 'mailto:a@example.org', 'tel:+123'])
    await ask('shell:openExternal', url);
  for (const url of ['file:///etc/passwd', 'javascript:alert(1)', 'smb://host/', 'https://', null])
    await expect(ask('shell:openExternal', url), String(url)).rejects.toThrow();
  expect(host.opened).toEqual(['https://example.org/', 'mailto:a@example.org', 'tel:+123']);
});

test('an outside account is connected by the service’s own pages only', async () => {
  const start = (authUrl: string) => ask('auth:oauthLogin', { provider: 'github', authUrl });
  expect((await start('https://evil.example/auth/oauth/github')).success).toBe(false);

  // Not awaited yet: the answer comes when the new window reaches the callback address, which the
  // test brings about below.
  const answer = start('http://app.lxcloud.localhost:1/api/v1/auth/oauth/github?a=1');
  await expect.poll(() => host.windows.length).toBe(2);
  const { options, contents } = host.windows[1]!;
  // The app's own origin was given, but the window opens the same path at the service's origin.
  expect(options).toMatchObject({
    url: 'https://lx.example/api/v1/auth/oauth/github?a=1',
    title: 'Sign in with Github',
  });
  contents.answerScript = () => ({ token: 't', githubAccount: 'ada' });
  // Neither address may end the sign-in: the first has another origin, the second has the callback
  // path only in its query.
  contents.happen('loaded', { url: 'https://evil.example/auth/oauth/github/callback' });
  contents.happen('loaded', { url: 'https://lx.example/login?to=/auth/oauth/github/callback' });
  expect(contents.isAlive()).toBe(true);
  contents.happen('loaded', { url: 'https://lx.example/api/v1/auth/oauth/github/callback?code=1' });
  expect(await answer).toEqual({ success: true, token: 't', githubAccount: 'ada' });
  expect(contents.isAlive()).toBe(false);

  const closed = start('https://lx.example/api/v1/auth/oauth/github');
  // Closed windows stay in the host's list, so the next one is the third.
  await expect.poll(() => host.windows.length).toBe(3);
  host.windows[2]!.close();
  expect(await closed).toEqual({ success: false, error: 'Authentication cancelled' });
  main = null;
  expect((await start('https://lx.example/')).error).toBe('No window');
});

test('a provider’s reply is streamed to the window that asked, with counts that only grow', async () => {
  expect((await ask('ai:connectProvider', { provider: 'openai', apiKey: 'bad' })).error).toContain(
    'Invalid API key',
  );
  expect(await ask('ai:connectProvider', { provider: 'openai', apiKey: 'good' })).toEqual({ success: true });
  // "toString" is a name that every plain object inherits, so a bare lookup in a table of
  // providers would find something.
  expect(await ask('ai:oauthLogin', { provider: 'toString' })).toEqual({
    success: false,
    error: 'Unknown provider: toString',
  });

  expect(await ask('ai:setKeySource', 'BYOK')).toEqual({ success: true });
  expect(await ask('ai:listProviders')).toEqual({ keySource: 'BYOK', providers: [] });
  // An unknown word is accepted but stored as the starting value, which also leaves `keySource` as
  // the other tests expect it.
  expect((await ask('ai:setKeySource', 'anything')).success && keySource).toBe('Veskarune');

  const { sent } = host.windows[0]!.contents;
  const message = { provider: 'openai', messages: [] };
  expect(await ask('ai:sendMessage', message)).toEqual({ success: true });
  // splice(0) empties the record, so the next check sees only what is sent after it.
  expect(sent.splice(0)).toEqual([
    ['ai:stream-progress', 5],
    ['ai:stream-progress', 9],
    ['ai:stream-chunk', 'Once'],
    ['ai:stream-chunk', ' more'],
    ['ai:stream-end'],
  ]);
  // A failed question is answered to the caller and also sent to the window as a stream error.
  expect((await ask('ai:sendMessage', null)).success).toBe(false);
  expect(sent.splice(0)[0]![0]).toBe('ai:stream-error');
  providers.privateAiFor = () => true;
  expect(await ask('ai:sendMessage', message)).toEqual({
    success: false,
    error: 'Not available in Private Mode',
  });
  expect(sent).toEqual([['ai:stream-error', 'Not available in Private Mode']]);
});

test('a window is told where its downloads are, and has no other file shown', async () => {
  const { contents } = host.windows[0]!;
  installDownloads(host)(contents);
  const file = join(home, 'Downloads', 'Heart.mp4');
  // The same path is refused now and accepted once the download is reported, so it is the report
  // that counts.
  await expect(ask('shell:showDownload', file)).rejects.toThrow('finished downloads');
  contents.happen('download', { file });
  // A browser that doesn't say where gives the name alone.
  contents.happen('download', { file: 'Heart.mp4' });
  expect(contents.sent).toEqual([
    ['download:completed', { filePath: file, fileName: 'Heart.mp4' }],
    ['download:completed', { filePath: '', fileName: 'Heart.mp4' }],
  ]);
  await ask('shell:showDownload', file);
  // The second download was reported with an empty path, and that must not make the empty path one
  // that can be shown.
  await expect(ask('shell:showDownload', '')).rejects.toThrow('finished downloads');
  expect(host.opened).toEqual([file]);
});

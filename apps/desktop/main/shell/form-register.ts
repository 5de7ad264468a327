// The file "forms.json" of a project folder: which forms its pages have.
import { readFile, rename } from 'node:fs/promises';
import { join } from 'node:path';
import type { FormRegister } from '#shared/shell/channels.ts';
import { atomicWrite, codeOf } from '../files/atomic-write.ts';
import { PathLocks } from '../workspace/path-locks.ts';

const locks = new PathLocks();

/** An empty register when there is none that can be read. */
export async function readForms(folder: string): Promise<FormRegister> {
  return readRegister(folder).catch(() => ({ forms: {} }));
}

/** A damaged register is set aside, never written over. One that can't be read at all fails the call. */
export function registerForm(folder: string, formId: string, file: string, name: string): Promise<void> {
  const path = join(folder, 'forms.json');
  return locks.run([path], async () => {
    const register = await readRegister(folder).catch(async (error) => {
      if (codeOf(error) && codeOf(error) !== 'ENOENT') throw error;
      if (!codeOf(error)) await rename(path, `${path}.damaged-${Date.now()}`);
      return { forms: {} };
    });
    const forms = { ...register.forms, [formId]: { file, created: new Date().toISOString(), name } };
    await atomicWrite(path, JSON.stringify({ ...register, forms }, null, 2));
  });
}

async function readRegister(folder: string): Promise<FormRegister> {
  const register = JSON.parse(await readFile(join(folder, 'forms.json'), 'utf8'));
  if (typeof register?.forms !== 'object' || !register.forms) throw new Error('not a form register');
  return register;
}

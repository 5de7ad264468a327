// The program on somebody's own computer, where they are signed in to a service.
import { randomBytes } from 'node:crypto';
import type { Page } from 'playwright-core';
import type { Service } from '../apps/service/service.ts';
import { type Program, startProgram } from './program.ts';
import { signInWithPassword } from './sign-in.ts';

export interface Computer {
  program: Program;
  /** The window on the service. */
  main: Page;
}

export async function computerOf(person: string, { origin }: Service): Promise<Computer> {
  const program = await startProgram(origin, { LX_KEYS_SECRET: randomBytes(32).toString('base64') });
  const main = await program.open();
  await signInWithPassword(main, person);
  await main.getByTestId('workspace-switcher').waitFor();
  return { program, main };
}

/** Opens the window on the workspace of this computer, for somebody who hasn't been there. */
export async function enterLocal({ program, main }: Computer): Promise<Page> {
  await main.getByRole('button', { name: 'Your account' }).click();
  await main.getByTestId('menu-workspace-~local').click();
  await main.getByRole('button', { name: 'Continue' }).click();
  const local = await program.nextWindow(() => main.getByText('Go on without Vyr').click());
  await local.getByRole('heading', { name: 'On this computer' }).waitFor();
  return local;
}

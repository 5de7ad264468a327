// On this computer, without a model, a picture and slides become films from the New menu: one after the other.
import { copyFileSync, existsSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';

const DECK = `<!doctype html><html lang="en"><head><meta charset="utf-8"><title>Boats</title>
<link rel="stylesheet" href="/static/presentation/presentation-widget.css">
<script defer src="/static/presentation/presentation-widget.js"></script></head>
<body><div data-lx-visual="presentation@v1" data-lumivex-presentation><section data-lumivex-slide data-lumivex-canvas>
<div data-lumivex-box style="left:6%;top:8%;width:80%;height:16%"><h2>Three boats</h2></div></section></div></body></html>`;

let program: Program;
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  mkdirSync(join(program.workspace, 'Fair'), { recursive: true });
  copyFileSync('docs/lumivex.png', join(program.workspace, 'Fair/Square.png'));
  writeFileSync(join(program.workspace, 'Fair/Boats.html'), DECK);
  page = await program.open();
  await page.goto(new URL('/app/~local/Fair/', page.url()).href);
}, 60_000);
afterAll(() => program?.end());

const dialog = () => page.getByTestId('video-from-files');

/** The menu has its row at the first press, however early that comes. */
async function plan(source: string): Promise<void> {
  await page.getByRole('button', { name: 'Create new' }).click();
  await page.getByRole('menuitem', { name: /^Explainer video/ }).click();
  await dialog().locator('.sg-card', { hasText: source }).click();
  await dialog().getByRole('button', { name: 'Plan the scenes' }).click();
}

test('a film is made, and the next one begins anew', async () => {
  await plan('Boats');
  await dialog().getByRole('textbox', { name: 'Words of scene 1' }).fill('Three.');
  await dialog().getByRole('button', { name: 'Make the video' }).dblclick();
  await dialog().getByRole('button', { name: 'Download' }).waitFor({ timeout: 90_000 });
  expect(existsSync(join(program.workspace, 'Fair/Boats.mp4'))).toBe(true);
  await page.keyboard.press('Escape');

  await plan('Square');
  await dialog().getByRole('button', { name: 'Make the video' }).click();
  await dialog().getByRole('button', { name: 'Cancel' }).click();
  await dialog().getByRole('button', { name: 'Make the video' }).waitFor();
  expect(readdirSync(join(program.workspace, 'Fair')).sort()).toEqual([
    'Boats.html',
    'Boats.mp4',
    'Square.png',
  ]);
}, 150_000);

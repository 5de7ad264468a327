/*
 * Follows an equation through the host in a browser: a request goes into a shared store, the host
 * shows the sheet for it, and what was typed comes out as an action. The store lives outside
 * React, so a request made before rendering is still found.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { EquationEditorHost } from './equation-host.tsx';
import { closeEquationEditor, openEquationEditor } from './equation-request.ts';

// The request outlives the rendered tree and would still be open in the following test.
afterEach(async () => {
  closeEquationEditor();
  await cleanup();
});

test('the sheet keeps what is typed for the same wish, begins anew for another, and waits until the page may be edited', async () => {
  const sendAction = vi.fn();
  const host = (canEdit: boolean) => <EquationEditorHost t={t} sendAction={sendAction} canEdit={canEdit} />;
  openEquationEditor();
  const screen = await render(host(false));
  const field = screen.getByTestId('equation-tex');
  expect(field.query()).toBeNull();
  await screen.rerender(host(true));
  await field.fill('a+b');
  // Mode, selector and display are as before, so the sheet's key is too, and its text stays.
  openEquationEditor({ tex: 'other' });
  await expect.element(field).toHaveValue('a+b');
  // The new mode and selector change the key, so a fresh sheet starts from 'x'.
  openEquationEditor({ mode: 'edit', selector: '#e', tex: 'x' });
  await expect.element(field).toHaveValue('x');
  await userEvent.type(field, '^2{Enter}');
  expect(sendAction.mock.calls).toEqual([
    [{ command: 'editEquation', value: JSON.stringify({ selector: '#e', tex: 'x^2' }) }],
  ]);
  expect(field.query()).toBeNull();
});

test('whoever types on at once after a part writes in its gap', async () => {
  openEquationEditor();
  const screen = await render(<EquationEditorHost t={t} sendAction={vi.fn()} canEdit />);
  const field = screen.getByTestId('equation-tex');
  await userEvent.type(field, 'a');
  // No animation frame runs from here on, so focus and caret must be in place without waiting for
  // one.
  const frames = vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0);
  onTestFinished(() => frames.mockRestore());
  await screen.getByRole('button', { name: '\\sqrt{}' }).click();
  await userEvent.keyboard('b');
  // The snippet goes in at 1 and its gap opens at 5, so the caret stands at 7, between the braces.
  await expect.element(field).toHaveValue('a\\sqrt{b}');
});

test('a formula that was copied with its dollar signs is drawn and put in without them', async () => {
  const sendAction = vi.fn();
  openEquationEditor();
  const screen = await render(<EquationEditorHost t={t} sendAction={sendAction} canEdit />);
  const field = screen.getByTestId('equation-tex');
  await field.fill('$$ x^2 $$');
  // The converter is loaded on demand, so the drawing may come late.
  await expect.poll(() => document.querySelector('.eqs-preview msup')).not.toBeNull();
  await userEvent.type(field, '{Enter}');
  expect(sendAction.mock.calls).toEqual([
    [{ command: 'insertEquation', value: JSON.stringify({ display: 'block', tex: 'x^2' }) }],
  ]);
});

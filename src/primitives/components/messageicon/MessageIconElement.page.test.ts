import { afterEach, beforeAll, expect, test } from 'vitest';
import { MessageIconElement } from './MessageIconElement.ts';

beforeAll(() => MessageIconElement.register());
afterEach(() => document.body.replaceChildren());

async function place(attributes: Record<string, string>): Promise<MessageIconElement> {
  const icon = document.createElement('zk-messageicon') as MessageIconElement;
  for (const [name, value] of Object.entries(attributes)) icon.setAttribute(name, value);
  document.body.append(icon);
  await icon.updateComplete;
  return icon;
}

const toConfirm = { confirmable: 'true' };

test.each([
  { attributes: {}, symbol: 'info' },
  { attributes: { confirmed: 'true', signaturemode: '1' }, symbol: 'info' },
  { attributes: toConfirm, symbol: 'confirmable' },
  { attributes: { ...toConfirm, signaturemode: '1' }, symbol: 'single-signature' },
  { attributes: { ...toConfirm, signaturemode: '2' }, symbol: 'double-signature' },
  { attributes: { ...toConfirm, signaturemode: '7' }, symbol: 'confirmable' },
  { attributes: { ...toConfirm, signaturemode: '1', confirmed: 'true' }, symbol: 'confirmed' },
])('$attributes shows "$symbol"', async ({ attributes, symbol }) => {
  const icon = await place(attributes as Record<string, string>);
  expect(icon.querySelector('use')?.href.baseVal).toBe(`#message-${symbol}`);
});

test('it blinks until the message is acknowledged, whatever "blinkdisabled" says', async () => {
  const icon = await place({ blinkdisabled: 'true', acknowledged: 'false' });
  const blink = async (isOn: boolean) => {
    document.dispatchEvent(new CustomEvent('BlinkEvent', { detail: isOn }));
    await icon.updateComplete;
    return icon.querySelector('use')?.getAttribute('class');
  };
  expect(await blink(true)).toBe('blinkon');
  expect(await blink(false)).toBe('blinkoff');
  icon.acknowledged = true;
  await icon.updateComplete;
  expect(await blink(true)).toBe('');
  expect(icon.querySelector('svg')?.getAttribute('aria-label')).toBe('message, acknowledged');
});

/** Says at an editor why its text wasn't taken. The style sheet lets it fade. */
export function showRefusal(editor: Element, reason: string): HTMLElement {
  const refusal = document.createElement('div');
  refusal.className = 'refusal';
  refusal.role = 'alert';
  refusal.textContent = `Not changed: ${reason}`;
  refusal.addEventListener('animationend', () => refusal.remove());
  editor.append(refusal);
  return refusal;
}

export function removeRefusal(editor: Element): void {
  editor.querySelector(':scope > .refusal')?.remove();
}

import { expect, test, vi } from 'vitest';
import { EmbeddedPopupWindow } from './EmbeddedPopupWindow.ts';

test('a station display lies over the page where it is told to', () => {
  expect(EmbeddedPopupWindow.Create('pump', 0, 0, 10, 10)).toBeNull();
  const popup = { SetPosition: vi.fn(), SetVisible: vi.fn(), Close: vi.fn() };
  const CreateEmbeddedPopupWindow = vi.fn((url: string) => (url === 'pump' ? popup : null));
  vi.stubGlobal('NVQPopupBehavior', { CreateEmbeddedPopupWindow });
  try {
    expect(EmbeddedPopupWindow.Create('other', 0, 0, 10, 10)).toBeNull();
    const popupWindow = EmbeddedPopupWindow.Create('pump', 1, 2, 3, 4);
    expect(CreateEmbeddedPopupWindow).toHaveBeenLastCalledWith('pump', document, 1, 2, 3, 4);
    popupWindow?.setPosition(10, 20, 300, 200);
    expect(popup.SetPosition).toHaveBeenCalledWith(10, 310, 20, 220);
    popupWindow?.setVisible(true);
    popupWindow?.setVisible(false);
    popupWindow?.setVisible(false);
    expect(popup.SetVisible.mock.calls).toEqual([[false]]);
    popupWindow?.close();
    expect(popup.Close).toHaveBeenCalledOnce();
  } finally {
    vi.unstubAllGlobals();
  }
});

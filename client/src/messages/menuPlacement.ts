export interface MenuPlacementInput {
  width: number;
  height: number;
  insets: { top: number; right: number; bottom: number; left: number };
  /** Where the finger is. */
  anchor: { x: number; y: number };
  /** 0 until it is measured. */
  menuHeight: number;
}

const MARGIN = 12;
const MESSAGE_MENU_WIDTH = 340;

/** Puts a menu around the finger, a third of it above, and clear of the window's edges. */
export function messageMenuPlacement(input: MenuPlacementInput) {
  const { width, height, insets, anchor, menuHeight } = input;
  const minLeft = Math.min(width, insets.left + MARGIN);
  const minTop = Math.min(height, insets.top + MARGIN);
  const right = width - insets.right - MARGIN;
  const bottom = height - insets.bottom - MARGIN;
  const menuWidth = Math.max(0, Math.min(MESSAGE_MENU_WIDTH, right - minLeft));
  const maxHeight = Math.max(0, bottom - minTop);
  const shownHeight = Math.min(menuHeight, maxHeight);
  return {
    left: Math.max(minLeft, Math.min(anchor.x - menuWidth / 2, right - menuWidth)),
    top: Math.max(minTop, Math.min(anchor.y - shownHeight / 3, bottom - shownHeight)),
    menuWidth,
    maxHeight,
  };
}

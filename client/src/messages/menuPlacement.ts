export interface MenuPlacementInput {
  width: number;
  height: number;
  insets: { top: number; right: number; bottom: number; left: number };
  /** The position of the long press. */
  anchor: { x: number; y: number };
  /** 0 until the menu is measured. */
  menuHeight: number;
}

const MARGIN = 12;
const MESSAGE_MENU_WIDTH = 340;

/** Places the menu around the long press, one third above it, within the margins of the window. */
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

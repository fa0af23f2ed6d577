export interface Rectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

const MARGIN = 8;

/** Places a menu below its anchor if there is room, otherwise above, and always within the window. */
export function menuPlacement(
  anchor: Rectangle,
  menu: { width: number; height: number },
  window: { width: number; height: number },
): { left: number; top: number } {
  const lowest = window.height - menu.height - MARGIN;
  const below = anchor.y + anchor.height;
  const above = anchor.y - menu.height;
  const top = below <= lowest || above < MARGIN ? Math.min(below, lowest) : above;
  return {
    left: Math.max(MARGIN, Math.min(anchor.x, window.width - menu.width - MARGIN)),
    top: Math.max(MARGIN, top),
  };
}

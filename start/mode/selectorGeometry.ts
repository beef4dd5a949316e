interface Room {
  width: number;
  height: number;
  insetTop: number;
  insetBottom: number;
  insetLeft: number;
  insetRight: number;
  /** Whether the link back to the stored mode takes up a row above the carousel. */
  hasBackLink: boolean;
}

/** Cards as large as the screen allows, with a minimum height below which the page scrolls. */
export function selectorGeometry(room: Room) {
  const width = Math.max(1, room.width - room.insetLeft - room.insetRight - 40);
  const height = Math.max(0, room.height - room.insetTop - room.insetBottom);
  const cardHeight = Math.max(378, Math.min(720, height - (room.hasBackLink ? 266 : 244)));
  const slideWidth = Math.min(380, Math.max(1, width - 44));
  const innerWidth = Math.max(1, 0.94 * slideWidth - 28);
  const artworkHeight = Math.max(1, Math.min(cardHeight - 217, Math.round((innerWidth * 5) / 4)));
  return {
    cardHeight,
    slideWidth,
    artworkHeight,
    artworkWidth: Math.round((artworkHeight * 4) / 5),
    stageHeight: cardHeight + 30,
    slideStride: slideWidth + 10,
    slideLeft: Math.max(0, (width - slideWidth) / 2),
  };
}

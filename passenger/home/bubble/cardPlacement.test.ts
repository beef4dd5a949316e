import { vehicleCardPosition } from './cardPlacement';

const place = (x: number, y: number, frame = { width: 360, height: 500 }) =>
  vehicleCardPosition(frame, { x, y }, 244, 150, 60, 60);

test('the card is above or below its vehicle, and its tip keeps pointing at it', () => {
  expect(place(180, 300)).toEqual({
    anchored: true,
    left: 58,
    top: 112,
    tip: 'down',
    tipLeft: 117,
  });
  expect(place(180, 100)).toMatchObject({ top: 138, tip: 'up' });
  expect(place(10, 300)).toMatchObject({ left: 6, tipLeft: 8 });
});

test('a card without room beside its vehicle is docked where it doesn’t hide the vehicle', () => {
  const low = { width: 360, height: 330 };
  expect(place(180, 100, low)).toMatchObject({ anchored: false, top: 120 });
  expect(place(180, 230, low)).toMatchObject({ anchored: false, top: 60 });
  expect(place(-5, 300)).toMatchObject({ anchored: false, left: 58 });
  const unmeasured = vehicleCardPosition(low, null, 244, 0, 60, 60);
  expect(unmeasured).toMatchObject({ anchored: false, top: 60 });
});

/*
 * Wraps four vehicles, each with the gradients it refers to, in 800 by 400 drawings keyed by name.
 */
import { defs, svg } from './svg.mjs';
import { bus, car, smallBus, van, vehicleDefs } from './vehicles.mjs';

const side = (vehicle) => svg(800, 400, defs(vehicleDefs) + vehicle, { 'data-dither': 0.5 });

export const sideViews = {
  'vehicles/carro': side(car),
  'vehicles/van': side(van),
  'vehicles/buseta': side(smallBus),
  'vehicles/autobus': side(bus),
};

import { Listened } from './listeners';
import type { Map } from './Map';

/** The base class for an element of the page that belongs to a place on the map. A subclass draws it. */
export class OverlayView extends Listened {
  private map: Map | null = null;

  onAdd(): void {}
  draw(): void {}
  onRemove(): void {}

  getMap = () => this.map;
  getPanes = () => this.map?.panes ?? null;
  getProjection = () => this.map?.projection;

  setMap(map: Map | null): void {
    if (map === this.map) return;
    this.map?.detach(this);
    this.map = map;
    map?.attach(this);
  }
}

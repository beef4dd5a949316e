import { Listened } from './listeners';
import type { Map } from './Map';

/** The base class of page elements that belong to a place on the map. Subclasses draw them. */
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

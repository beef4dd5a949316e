import { Listened } from './listeners';
import type { Map } from './Map';

/** An element of the page that belongs to a place. Whoever extends it draws it there. */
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

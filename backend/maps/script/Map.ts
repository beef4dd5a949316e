import DoubleClickZoom from 'ol/interaction/DoubleClickZoom';
import DragPan from 'ol/interaction/DragPan';
import MouseWheelZoom from 'ol/interaction/MouseWheelZoom';
import PinchRotate from 'ol/interaction/PinchRotate';
import PinchZoom from 'ol/interaction/PinchZoom';
import Kinetic from 'ol/Kinetic';
import type BaseLayer from 'ol/layer/Base';
import OpenMap from 'ol/Map';
import type MapBrowserEvent from 'ol/MapBrowserEvent';
import View from 'ol/View';
import ViewHint from 'ol/ViewHint';

import { pointOf, TOWN_CENTER } from '@/domain/coordinates';

import { Listened } from './listeners';
import { fromFlat, toFlat } from './places';
import type { LatLngLike } from './places';
import { painter } from './styleRules';
import type { StyleRule } from './styleRules';
import { paintTown, townLayer } from './townLayer';

interface CameraOptions {
  center?: LatLngLike;
  zoom?: number;
  heading?: number;
}

interface MapOptions extends CameraOptions {
  backgroundColor?: string;
  styles?: readonly StyleRule[] | null;
  /** "none" turns off dragging and pinching. */
  gestureHandling?: string | null;
  draggable?: boolean | null;
  scrollwheel?: boolean | null;
  disableDoubleClickZoom?: boolean | null;
  headingInteractionEnabled?: boolean | null;
}

/** Something that lies on the map and moves with it, such as a marker. */
interface Overlay {
  onAdd(): void;
  draw(): void;
  onRemove(): void;
}

const [WORLD_METERS, TILE_PIXELS] = [40_075_016.685_578_49, 256];
const RADIANS = Math.PI / 180;
const [WIDEST, CLOSEST] = [9, 21];
const FARTHEST_PIXELS = 10_000;
/** Zoom steps that follow each other within this time count as one movement. */
const STEP_MS = 100;
/** Names are the slowest part to draw, so they appear after the vehicles. */
const NAMES_AFTER_MS = 1000;

const resolutionOf = (zoom: number) => WORLD_METERS / TILE_PIXELS / 2 ** zoom;
const zoomOf = (resolution: number) => Math.log2(WORLD_METERS / TILE_PIXELS / resolution);

/** A map with the interface of the provider's browser map, which shows the drawn town. */
export class Map extends Listened {
  private readonly view: View;
  private readonly map: OpenMap;
  private readonly town = townLayer();
  private readonly hands = {
    drag: new DragPan({ kinetic: new Kinetic(-0.005, 0.05, 100) }),
    wheel: new MouseWheelZoom(),
    pinch: new PinchZoom(),
    doubleClick: new DoubleClickZoom(),
    turn: new PinchRotate(),
  };
  private readonly overlays = new Set<Overlay>();
  /**
   * Contains the overlays' elements. While the map is only dragged, this pane moves as a whole,
   * instead of each element.
   */
  private readonly pane = document.createElement('div');
  private origin: readonly number[] = [0, 0];
  private drawnFor = '';
  private rules: readonly StyleRule[] = [];
  private hasNames = false;
  private zoomedAt = -Infinity;
  private zooming: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly element: HTMLElement,
    options: MapOptions = {},
  ) {
    super();
    this.view = new View({
      center: toFlat(options.center ?? pointOf(TOWN_CENTER)),
      resolution: resolutionOf(options.zoom ?? 13),
      rotation: -(options.heading ?? 0) * RADIANS,
      maxResolution: resolutionOf(WIDEST),
      minResolution: resolutionOf(CLOSEST),
      constrainRotation: false,
    });
    this.map = new OpenMap({
      target: element,
      view: this.view,
      layers: [this.town],
      controls: [],
      interactions: Object.values(this.hands),
    });
    this.pane.style.cssText =
      'position:absolute;left:0;top:0;width:0;height:0;will-change:transform';
    this.map.getOverlayContainer()?.append(this.pane);
    // "hidden" could still be scrolled, and focusing a marker outside the view would then shift the
    // whole map.
    this.map.getViewport()?.style.setProperty('overflow', 'clip');
    this.setOptions({ styles: null, headingInteractionEnabled: false, ...options });
    this.tellOfHands();

    this.view.on('change:center', this.follow);
    this.view.on('change:resolution', () => {
      this.follow();
      this.emit('zoom_changed');
    });
    this.view.on('change:rotation', () => {
      this.follow();
      this.emit('heading_changed');
    });
    this.map.on('change:size', this.follow);
    this.follow();
    this.map.on('moveend', () => this.emit('idle'));
    // The town is drawn as a whole, so all "tiles" count as loaded once that has happened.
    this.map.once('rendercomplete', () => {
      this.emit('tilesloaded');
      setTimeout(() => {
        this.hasNames = true;
        this.paint(this.rules);
      }, NAMES_AFTER_MS);
    });
  }

  setOptions(options: MapOptions): void {
    if (options.backgroundColor) this.element.style.backgroundColor = options.backgroundColor;
    if ('styles' in options) this.paint(options.styles ?? []);
    const { drag, wheel, pinch, doubleClick, turn } = this.hands;
    if (options.gestureHandling) {
      for (const hand of [drag, pinch]) hand.setActive(options.gestureHandling !== 'none');
    }
    if (options.draggable != null) drag.setActive(options.draggable);
    if (options.scrollwheel != null) {
      for (const hand of [wheel, pinch]) hand.setActive(options.scrollwheel);
    }
    if (options.disableDoubleClickZoom != null) {
      doubleClick.setActive(!options.disableDoubleClickZoom);
    }
    turn.setActive(options.headingInteractionEnabled ?? turn.getActive());
    this.moveCamera(options);
  }

  moveCamera({ center, zoom, heading }: CameraOptions): void {
    const isZoom = zoom !== undefined && resolutionOf(zoom) !== this.view.getResolution();
    if (isZoom) this.view.setResolution(resolutionOf(zoom));
    if (heading !== undefined) this.view.setRotation(-heading * RADIANS);
    if (center) this.view.setCenter(toFlat(center));
    if (isZoom) this.holdDrawing();
  }

  setCenter = (center: LatLngLike) => this.moveCamera({ center });
  setZoom = (zoom: number) => this.moveCamera({ zoom });
  getCenter = () => fromFlat(this.view.getCenter() ?? [0, 0]);
  getZoom = () => zoomOf(this.view.getResolution() ?? 1);
  getHeading = () => (((-this.view.getRotation() / RADIANS) % 360) + 360) % 360;
  getDiv = () => this.element;
  /** Tells the app that this map can be turned. Of the provider's maps, only vector maps can. */
  getRenderingType = () => 'VECTOR';

  /** Call this after the size of the map's element has changed. */
  resize = () => this.map.updateSize();

  addLayer = (layer: BaseLayer) => this.map.addLayer(layer);
  removeLayer = (layer: BaseLayer) => this.map.removeLayer(layer);

  attach(overlay: Overlay): void {
    this.overlays.add(overlay);
    overlay.onAdd();
    overlay.draw();
  }

  detach(overlay: Overlay): void {
    if (this.overlays.delete(overlay)) overlay.onRemove();
  }

  readonly panes = {
    floatPane: this.pane,
    mapPane: this.pane,
    markerLayer: this.pane,
    overlayLayer: this.pane,
    overlayMouseTarget: this.pane,
  };

  readonly projection = {
    fromLatLngToContainerPixel: (place: LatLngLike) => this.pixelOf(toFlat(place)),
    fromLatLngToDivPixel: (place: LatLngLike) => {
      const { x, y } = this.pixelOf(toFlat(place));
      const now = this.pixelOf(this.origin);
      return { x: x - now.x, y: y - now.y };
    },
    fromContainerPixelToLatLng: ({ x, y }: { x: number; y: number }) => {
      const flat = this.map.getCoordinateFromPixel([x, y]);
      return flat ? fromFlat(flat) : null;
    },
  };

  private pixelOf([x = 0, y = 0]: readonly number[]) {
    const [centerX = 0, centerY = 0] = this.view.getCenter() ?? [];
    const [width = 0, height = 0] = this.map.getSize() ?? [];
    const resolution = this.view.getResolution() ?? 1;
    const rotation = this.view.getRotation();
    const [right, down] = [(x - centerX) / resolution, (centerY - y) / resolution];
    const [cos, sin] = [Math.cos(rotation), Math.sin(rotation)];
    return { x: width / 2 + right * cos - down * sin, y: height / 2 + right * sin + down * cos };
  }

  /**
   * While the map zooms, its last drawing is only scaled, since drawing it again takes longer than
   * a frame.
   */
  private holdDrawing(): void {
    const now = performance.now();
    const isRunning = now - this.zoomedAt < STEP_MS;
    this.zoomedAt = now;
    if (!isRunning) return;
    // Each zoom step removes this hint, so it has to be set again. Hints are counted: with a count
    // below 0, the town would never be drawn again.
    if (!this.view.getAnimating()) this.view.setHint(ViewHint.ANIMATING, 1);
    clearTimeout(this.zooming);
    this.zooming = setTimeout(() => this.view.cancelAnimations(), STEP_MS);
  }

  private readonly follow = () => {
    const drawnFor = `${this.view.getResolution()} ${this.view.getRotation()}`;
    const dragged = this.pixelOf(this.origin);
    // Browsers don't draw elements that are too far away from their pane.
    const isOnlyDragged =
      drawnFor === this.drawnFor && Math.hypot(dragged.x, dragged.y) < FARTHEST_PIXELS;
    if (!isOnlyDragged) this.origin = this.view.getCenter() ?? [0, 0];
    const { x, y } = this.pixelOf(this.origin);
    this.pane.style.transform = `translate(${x}px, ${y}px)`;
    if (isOnlyDragged) return;
    this.drawnFor = drawnFor;
    for (const overlay of this.overlays) overlay.draw();
  };

  private paint(rules: readonly StyleRule[]): void {
    this.rules = rules;
    const paint = painter(rules);
    paintTown(this.town, paint, this.hasNames);
    this.element.style.backgroundColor = paint('landscape', 'geometry.fill') ?? '';
  }

  private tellOfHands(): void {
    const at = (event: MapBrowserEvent) => ({ latLng: fromFlat(event.coordinate) });
    let isDragged = false;
    this.map.on('pointerdrag', (event) => {
      if (!isDragged) this.emit('dragstart');
      isDragged = true;
      this.emit('drag', at(event));
    });
    this.map.on('moveend', () => {
      if (isDragged) this.emit('dragend');
      isDragged = false;
    });
    // If a marker has stopped a click, the map must not report it as a click on itself.
    let hasReachedMap = false;
    this.element.addEventListener('click', () => (hasReachedMap = true));
    this.map.on('singleclick', (event) => {
      if (hasReachedMap) this.emit('click', at(event));
      hasReachedMap = false;
    });
  }
}

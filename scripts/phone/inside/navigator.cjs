/** The navigation SDK, with one session and one route at a time. */

const { tell } = require('./engine');
const { memory } = outer;

let findWay = null;
let way = [];
let hasSession = false;
let tellsTurns = false;
let isLeading = false;
let isFollowed = false;
let camera = { target: { lat: 0, lng: 0 }, zoom: 13, bearing: 0, tilt: 0 };

function locate() {
  if (!isFollowed || !findWay) return;
  const { latitude: lat, longitude: lng, speed, accuracy, heading: bearing } = memory.place;
  const location = { lat, lng, speed, accuracy, bearing, time: outer.trueNow() };
  tell('NavModule.onLocationChanged', { location });
}

exports.answers = {
  NavModule: {
    areTermsAccepted: async () => true,
    initializeNavigationSession: async () => void (hasSession = true),
    // It does nothing without a session.
    setTurnByTurnLoggingEnabled: (isOn) => void (tellsTurns = hasSession && isOn),
    async startUpdatingLocation() {
      isFollowed = true;
      locate();
    },
    async setDestinations([{ position }]) {
      way = findWay(position);
      return 'OK';
    },
    clearDestinations: async () => void (way = []),
    getCurrentRouteSegment: async () => (way.length > 0 ? { segmentLatLngList: way } : null),
    getRouteSegments: async () => [],
    startGuidance: async () => void (isLeading = true),
    stopGuidance: async () => void (isLeading = false),
  },
  // Its map returns what it was given.
  NavViewModule: {
    addMarker: async (_map, marker) => marker,
    addPolyline: async (_map, line) => line,
    getCameraPosition: async () => camera,
    moveCamera: async (_map, position) => void (camera = position),
  },
};

exports.find = (wayTo) => {
  findWay = wayTo;
  locate();
};

exports.instruct = (instruction, distanceToCurrentStepMeters) => {
  if (!tellsTurns || !isLeading) return;
  const step = { distanceToCurrentStepMeters, currentStep: { instruction }, getRemainingSteps: [] };
  tell('NavModule.onTurnByTurn', { turnByTurnEvents: [step] });
};

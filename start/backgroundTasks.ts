// Each of the two defines its background task as it loads.
import '@/core/location/driverTracking';
import '@/core/location/pickupTracking';

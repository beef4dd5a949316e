// Importing these modules defines their background tasks.
import '@/core/location/driverTracking';
import '@/core/location/pickupTracking';

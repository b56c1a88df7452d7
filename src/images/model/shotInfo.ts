/** What the information panel tells of a shot after its time and size, in this order. */
export const shotInfoMetadataKeys = [
  'Model',
  'CameraSerial',
  'Lens',
  'ISO',
  'Aperture',
  'ShutterSpeed',
  'FocalLength',
  'Flash',
  'Latitude',
  'Longitude',
  'Firmware',
  'ExposureProgram',
  'FocusMode',
  'WhiteBalance',
  'Contrast',
  'Sharpness',
] as const

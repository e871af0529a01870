-- How the player moves. Each list goes to the client as a shared array, in this order.

return {
    dodge = {
        8, 0.5, 0.5, 0.9, 1, 100, 6,  -- the sprint: top speed, times to reach and to lose it, turn rate, speed that ends in a skid
        150,                          -- a wall at this angle stops it
        1, 10, 0.3,                   -- the camera of a dodge jump: height, pitch, time
    },
    ride = {
        6, 12, 5, 7, 10,                 -- speeds of the two clips, of a stop with its own clip, and the two top speeds
        0.3, 1, 1,                       -- the near camera
        "", "", "",                      -- sounds
        7, 24, 16, 32, 32, 3, 800, 800,  -- the motor: speed, gain and loss, the same boosted, stopping distance, turn rates
    },
    flight = {
        1.25, 40, 10, 0.6,                        -- the bank in turns
        1.15, 0.95, 800, 0, 1.15, 0, 0.95,        -- turn rates
        6, 5, 0, 6, 0, 5,                         -- the same on a navigation
        30, "boostFly_camera", "boostFly_camera_straight",  -- a straight boost; what shakes the camera in others, and in it
        12,                                       -- the climb over the camera's forward
        -- The camera: delay, return from a boost; wait, rise and fall of its height, and how much higher it looks; its roll; drags
        7, 0.04, 0.08, 0.5, 0.2, 0.2, 1.5, 1.8, 0.1, 0.05, 4,
        2,                                        -- the body's height
        0.17, -0.85, -0.5, -0.1, 3, 2,            -- steering by tilt
        0.6,                                      -- the wings rise and sink from this weight on
    },
    flightSpeeds = {
        5, 10, 10, 10, 10, 10,  -- up and down: top speed, gain and loss, and the same boosted
        8, 16, 16, 20, 20,      -- forward
    },
    diving = {
        2.35, 3.5, 2, 2,              -- the plunge, and floating up without air
        25, 15.75, 2, 0.5, 0.5,       -- the sprint
        5, 3,                         -- choking
        3, 2, 200, 0.5,               -- speeds forward and up, turn rate, least depth
        0.1, 0.1, 1,                  -- the start of a stroke
        3, 0.3, 50,                   -- the search for a room's exit, and the turn downwards
    },
}
